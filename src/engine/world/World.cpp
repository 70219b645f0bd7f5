/*
 * Sets a world up, moves it frame by frame and takes it down. Frame, Run, RunAll and Loop all lead
 * to RunFrame, which counts real time and game time apart and raises the frame's events in a fixed
 * order. Per-world values are reached through the set that is current on the thread, so the calls
 * that need this world's switch to it for their block. Close needs those values and therefore
 * comes before the destructor clears them.
 */
#include "engine/world/World.h"

#include <chrono>
#include <csignal>
#include <ctime>
#include <thread>

#include "engine/base/Log.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"
#include "engine/world/ClockState.h"
#include "engine/world/Frame.h"
#include "engine/world/Life.h"
#include "engine/world/Scenes.h"

namespace engine {
namespace {

constexpr int64_t kStepMicros = 20'000;
constexpr int64_t kLongestFrame = 100'000;  // what is over it is dropped, never stretched

PerWorld<World*> s_World;
PerWorld<bool> s_Quitting;
thread_local std::vector<WorldValues*> t_Worlds;  // alive on this thread, the newest last

using Hooks = std::vector<void (*)()>;
// Filled before the program starts, by objects of other source files.
Hooks& Layers() {
  // Made at the first call, so it doesn't matter in which order the source files' global objects
  // are built.
  static Hooks hooks;
  return hooks;
}
Hooks& BeforeHooks() {
  static Hooks hooks;
  return hooks;
}
Hooks& AfterHooks() {
  static Hooks hooks;
  return hooks;
}

int64_t Micros(double seconds) { return std::llround(seconds * 1e6); }

// A signal handler may do little more than write such a flag. Loop looks at it between frames.
volatile std::sig_atomic_t s_Signalled = 0;

// Unlike the steady clock it goes on while the machine sleeps.
std::chrono::microseconds SinceBoot() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return std::chrono::seconds(now.tv_sec) + std::chrono::microseconds(now.tv_nsec / 1'000);
}

}  // namespace

// ---- What joins a world

EngineLayer::EngineLayer(void (*start)()) { Layers().push_back(start); }
void EngineLayer::StartAll() {
  for (auto start : Layers()) start();
}

LoadHook BeforeFirstScene(void (*hook)()) {
  BeforeHooks().push_back(hook);
  return {};
}
LoadHook AfterFirstScene(void (*hook)()) {
  AfterHooks().push_back(hook);
  return {};
}

void App::Quit() { *s_Quitting = true; }
bool App::IsQuitting() { return *s_Quitting; }

bool WorldSettings::HasArgument(std::string_view name) const {
  return std::find(arguments.begin(), arguments.end(), name) != arguments.end();
}
std::string WorldSettings::ArgumentAfter(std::string_view name) const {
  auto found = std::find(arguments.begin(), arguments.end(), name);
  // A name that comes last has nothing after it and gives "" as well.
  return found == arguments.end() || found + 1 == arguments.end() ? "" : found[1];
}

// ---- The world

World::World(WorldSettings settings) {
  t_Worlds.push_back(&m_Values);
  // Must come before the lines below, which already write to per-world values.
  WorldValues::Use(&m_Values);
  *s_World = this;
  *WorldSettings::Current = std::move(settings);
  Mailbox::SetOwn(m_Mailbox);
  *Life::Current;  // the first to be made is the last to go
  Scenes::Active();
  EngineLayer::StartAll();
}

World::~World() {
  Close();
  m_Values.Clear();
  std::erase(t_Worlds, &m_Values);
  // If that left no world current, the newest one still alive on this thread takes over.
  if (!WorldValues::HasCurrent() && !t_Worlds.empty()) WorldValues::Use(t_Worlds.back());
}

World& World::Current() { return **s_World; }

void World::Start(const Text& scene) {
  Use use(*this);
  for (auto hook : BeforeHooks()) Guard("a load hook", hook);
  // Loading is carried out here at once instead of at the end of a frame, so the hooks below come
  // after it.
  if (scene.IsEmpty() ? Scenes::Load(0) : Scenes::Load(scene))
    Scenes::LoadRequested();
  else
    Breakdown::End(DeviceTrouble::DamagedGame, "There is no scene to start with.");
  for (auto hook : AfterHooks()) Guard("a load hook", hook);
}

void World::Close() {
  // Loop closes the world and the destructor does so again; only the first call counts.
  if (std::exchange(m_Closed, true)) return;
  Use use(*this);
  *s_Quitting = true;
  // Listeners hear of quitting while the scenes still stand. OnClosed comes after they are gone,
  // and there the workers' jobs are finished.
  App::OnQuitting->RaiseGuarded();
  Scenes::Close();
  App::OnClosed->RaiseGuarded();
  Life::Current->FreeDead();
}

void World::SetPaused(bool paused) {
  if (m_Paused == paused) return;
  m_Paused = paused;
  Use use(*this);
  App::OnPaused->RaiseGuarded(paused);
}

bool World::StandsStill() {
  const bool isHalted = m_Paused && std::ranges::none_of(*ReasonsToGoOn, [](auto holds) { return holds(); });
  // Raised only on a change. A pause with a reason to go on raises OnPaused at once, but this only
  // when the last reason ends.
  if (std::exchange(m_IsHalted, isHalted) != isHalted) App::OnHalted->RaiseGuarded(isHalted);
  return isHalted;
}

void World::Frame(double seconds) {
  // Frame(0.25) adds 250,000 to real time but only 100,000 to game time, which at scale 1 is five
  // steps.
  int64_t elapsed = Micros(seconds);
  RunFrame(elapsed, std::min(elapsed, kLongestFrame));
}

void World::Run(double seconds) {
  // Rounds up to whole frames: 0.05 seconds passes with 50,000, 30,000 and 10,000 left, so three
  // frames run.
  for (int64_t left = Micros(seconds); left > 0; left -= kStepMicros) Frame();
}

void World::RunAll(std::span<World* const> worlds, double seconds) {
  for (int64_t left = Micros(seconds); left > 0; left -= kStepMicros)
    for (World* world : worlds) world->Frame();
}

void World::RunFrame(int64_t real, int64_t game) {
  Use use(*this);
  Clock::State& clock = Clock::Current();
  // Real time and OnSystem go on while the world stands still; everything after the return below
  // doesn't.
  clock.real += real;
  clock.realDelta = real;
  Frame::OnSystem->RaiseGuarded();
  if (StandsStill()) return;
  clock.delta = std::llround(double(game) * clock.scale);
  clock.now += clock.delta;
  ++clock.frames;

  Life& life = *Life::Current;
  Frame::OnBegin->RaiseGuarded();
  m_Mailbox->RunAll();
  Frame::OnInput->RaiseGuarded();
  Frame::OnReceive->RaiseGuarded();
  life.RunFirstFrames();

  // What is left under one step waits for later frames. With frames of 30,000 the first runs one
  // step and keeps 10,000, the second has 40,000 and runs two.
  while (clock.now - clock.stepped >= kStepMicros) {
    clock.stepped += kStepMicros;
    clock.inStep = true;
    ++clock.steps;
    Frame::OnBeforeStep->RaiseGuarded();
    life.RunSteps();
    Frame::OnSimulate->RaiseGuarded();
    life.routines.RunStep();
    clock.inStep = false;
  }
  Frame::OnStepped->RaiseGuarded();

  // Once more, for what the steps have made.
  life.RunFirstFrames();
  life.RunEachFrame();
  life.routines.RunFrame();
  Frame::OnTweens->RaiseGuarded();
  life.RunLateFrame();

  Frame::OnRig->RaiseGuarded();
  Frame::OnLayout->RaiseGuarded();
  Frame::OnSend->RaiseGuarded();
  Frame::OnDraw->RaiseGuarded();

  // Destruction and requested scenes wait until the frame has been drawn, so the passes above
  // don't have the scene changed under them.
  life.RunDestruction();
  Scenes::LoadRequested();
  life.FreeDead();
  Frame::OnEnd->RaiseGuarded();
}

void World::Loop() {
  Use use(*this);
  std::signal(SIGINT, [](int) { s_Signalled = 1; });
  std::signal(SIGTERM, [](int) { s_Signalled = 1; });
  using Real = std::chrono::steady_clock;
  using std::chrono::microseconds;
  auto last = SinceBoot();
  auto due = Real::now();
  // Real time since the last call, sleep of the machine included. Each call starts the count anew,
  // so call it once per frame.
  auto passed = [&] {
    auto now = SinceBoot();
    return (now - std::exchange(last, now)).count();
  };
  while (!App::IsQuitting() && !s_Signalled) {
    if (WorldSettings::Current->headless) {
      // Late frames are run at once, up to a tenth of a second of them. Only game time loses the rest.
      due = std::max(due + microseconds(kStepMicros), Real::now() - microseconds(kLongestFrame));
      std::this_thread::sleep_until(due);
      RunFrame(passed(), kStepMicros);
      continue;
    }
    int rate = Clock::FrameRate() > 0 ? Clock::FrameRate() : 60;
    // A late frame isn't made up for by extra ones: the next starts at once, and its elapsed time
    // covers the delay.
    due = std::max(due + microseconds(1'000'000 / rate), Real::now());
    std::this_thread::sleep_until(due);
    int64_t elapsed = passed();
    RunFrame(elapsed, std::min(elapsed, kLongestFrame));
  }
  Close();
}

}  // namespace engine
