#include <algorithm>
#include <chrono>

#include "Bench.h"
#include "HomeScreen.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "ui/core/UICanvas.h"

using namespace game;

namespace {

// With all that the driver has still to do for it.
double SecondsOfFrame(
    World& world, const std::function<void()>& before = [] {}) {
  auto start = std::chrono::steady_clock::now();
  before();
  world.Frame();
  Screen::Capture();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Settle(World& world) {
  Painter::Current->isBlind = true;
  world.Run(1);
  Painter::Current->isBlind = false;
  world.Frame();
}

template <class Measure>
double Median(Measure measure) {
  std::array<double, 7> values;
  std::ranges::generate(values, measure);
  std::ranges::sort(values);
  return values[values.size() / 2];
}

struct Worst {
  double value = 0;
  Text screen = "all";

  void Take(double other, const Text& name) {
    if (other > value) value = other, screen = name;
  }
};

}  // namespace

// Each screen: what its first opening costs, and what it needs at rest.
BENCH(menu) {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1;
  World world(settings);
  if (!Window::Open({.width = 1280, .height = 720, .isHidden = true})) return;
  tessel::LocalBackend backend;
  if (!bench::StartHomeScreen(world, backend)) return bench::Count("menus that never came", 0, 1e9);
  Settle(world);

  double home = Median([&] { return SecondsOfFrame(world); });
  Worst opening, allocations, drawCalls;
  for (const Ref<UIElement>& screen : List(UICanvas::Inst()->uiElements)) {
    if (screen->group != ElementID("Screens")) continue;
    opening.Take(SecondsOfFrame(world, [&] { screen->Show(); }) / home, screen->Name());
    Settle(world);
    allocations.Take(Median([&] {
                       long before = bench::Allocations();
                       world.Frame();
                       return double(bench::Allocations() - before);
                     }),
                     screen->Name());
    drawCalls.Take(Screen::LastCounts().drawCalls, screen->Name());
  }
  bench::Ratio("a first opening, in frames of the home screen: " + opening.screen.Str(), 5, opening.value);
  bench::Count("allocations in a resting frame: " + allocations.screen.Str(), 0, allocations.value);
  bench::Count("calls to the driver: " + drawCalls.screen.Str(), 150, drawCalls.value);
  world.Close();
}
