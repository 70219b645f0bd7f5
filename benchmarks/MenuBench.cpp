/*
 * Opens each screen of the home screen's menus in turn and reports the dearest. MeasureOpenings
 * times the first frame of a screen against a frame of the home screen, and MeasureRest counts
 * allocations and driver calls once the screen has come to rest. Each makes a Menu of its own,
 * which holds the world and the backend, and walks the screens through ForEachScreen. Worst keeps
 * the highest value together with the screen that caused it.
 */
#include <algorithm>
#include <chrono>

#include "Bench.h"
#include "HiddenWindow.h"
#include "HomeScreen.h"
#include "engine/graphics/Painter.h"
#include "ui/core/UICanvas.h"

using namespace game;

namespace {

// With all that the driver has still to do for it.
double SecondsOfFrame(
    World& world, const std::function<void()>& before = [] {}) {
  // The clock starts ahead of before(), so that showing a screen is timed together with the frame
  // that first draws it.
  auto start = std::chrono::steady_clock::now();
  before();
  world.Frame();
  Screen::Capture();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Lets a second of the world's time pass without painting, then paints one frame, so that
// leftovers of an opening don't fall into the next measurement.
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
  // The fourth of seven sorted values: up to three outliers on either side can't become the
  // result.
  return values[values.size() / 2];
}

struct Worst {
  double value = 0;
  Text screen = "all";

  void Take(double other, const Text& name) {
    // Of equal values the first stays. If no value exceeds 0, the name remains "all".
    if (other > value) value = other, screen = name;
  }
};

struct Menu {
  World world;
  tessel::LocalBackend backend{};
  bool isThere = false;

  explicit Menu(bool isDriven) : world({.driven = isDriven, .seed = 1}) {
    bench::OpenWindow();
    isThere = bench::StartHomeScreen(world, backend);
    if (isThere)
      Settle(world);
    else
      bench::Count("menus that never came", 0, 1e9);
  }
  // Closes the world while the backend still lives, since members are destroyed only after this
  // body.
  ~Menu() { world.Close(); }

  void ForEachScreen(const std::function<void(UIElement&)>& measure) {
    if (!isThere) return;
    for (const Ref<UIElement>& screen : List(UICanvas::Inst()->uiElements))
      if (screen->group == ElementID("Screens")) measure(*screen);
  }
};

// As a player feels it: photos and large pictures come later, from workers. A driven world waits for each of them.
void MeasureOpenings() {
  Menu menu(false);
  if (!menu.isThere) return;
  double home = Median([&] { return SecondsOfFrame(menu.world); });
  Worst opening;
  menu.ForEachScreen([&](UIElement& screen) {
    // Measured once and not as a median, since only the first opening is wanted. A frame three
    // times as long as the home screen's gives 3.
    opening.Take(SecondsOfFrame(menu.world, [&] { screen.Show(); }) / home, screen.Name());
    Settle(menu.world);
  });
  bench::Ratio("a first opening, in frames of the home screen: " + opening.screen.Str(), 5, opening.value);
}

void MeasureRest() {
  Menu menu(true);
  if (!menu.isThere) return;
  Worst allocations, drawCalls;
  menu.ForEachScreen([&](UIElement& screen) {
    screen.Show();
    menu.world.Frame();
    Settle(menu.world);
    allocations.Take(Median([&] {
                       long before = bench::Allocations();
                       menu.world.Frame();
                       return double(bench::Allocations() - before);
                     }),
                     screen.Name());
    drawCalls.Take(Screen::LastCounts().drawCalls, screen.Name());
  });
  bench::Count("allocations in a resting frame: " + allocations.screen.Str(), 0, allocations.value);
  bench::Count("calls to the driver: " + drawCalls.screen.Str(), 150, drawCalls.value);
}

}  // namespace

// Each screen: what its first opening costs, and what it needs at rest.
BENCH(menu) {
  MeasureOpenings();
  MeasureRest();
}
