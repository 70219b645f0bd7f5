/*
 * Moves the quality level down when a match draws slowly and up after enough quick time. Start
 * picks the level and decides whether to watch at all. WatchFrame adds up slow and quick seconds
 * in the per-world state, and OnSceneLoading moves the quick ones into the preferences and may go
 * a level higher. Both changes pass through Keep.
 */
#include "ui/settings/QualityGovernor.h"

#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Clock.h"
#include "engine/world/World.h"
#include "engine/world/WorldSettings.h"
#include "foundation/prefs/PersistentValue.h"
#include "ui/settings/GraphicsSettings.h"

namespace game::GameTools {
namespace {

constexpr int kLeastFrameRate = 25;
constexpr float kPatience = 4;  // seconds of slow frames, beyond those of quick ones
constexpr int kQuickFrameRate = 45;
constexpr float kLongestWait = 3600;

const PersistentInt kLevel("quality_level");                                // what was found
const PersistentInt kChosen("quality_chosen", -1);                          // what the player asked for
const PersistentFloat kWait("quality_wait", 120), kQuick("quality_quick");  // seconds that a trial takes, and has

struct State {
  bool isWatching = false;
  float slowSeconds = 0, quickSeconds = 0;
  float sincePicture = 0;  // a world that others wait for leaves some out
};
PerWorld<State> s_State;

int UsualLevel() { return Window::DrawsInSoftware() ? 0 : GraphicsSettings::kFinestLevel; }

// The counters start again from zero, so the new level is judged by its own frames alone.
void Keep(int level) {
  GraphicsSettings::SetQualityLevel(level);
  kLevel.SetValue(level);
  *s_State = {.isWatching = true};
  kQuick.SetValue(0);
}

}  // namespace

void QualityGovernor::Start() {
  std::string wanted = WorldSettings::Current->ArgumentAfter("-quality");
  if (!wanted.empty()) kChosen.SetValue(std::atoi(wanted.c_str()));
  const bool isChosen = Preferences::Has(kChosen.Key);
  *s_State = {.isWatching = !isChosen};
  GraphicsSettings::SetQualityLevel(isChosen ? kChosen : Preferences::Has(kLevel.Key) ? kLevel : UsualLevel());
}

void QualityGovernor::WatchFrame() {
  State& state = *s_State;
  int level = GraphicsSettings::QualityLevel(), limit = GraphicsSettings::MaxFrameRate();
  // With a limit of 20 frames per second, say, each frame would count as slow at any level.
  if (!state.isWatching || World::Current().IsPaused() || (limit > 0 && limit <= kLeastFrameRate)) return;
  state.sincePicture += Clock::RealDelta();
  if (Painter::Current->isLeftOut) return;
  const float seconds = std::min(std::exchange(state.sincePicture, 0.0f), 0.25f);  // loading says nothing of the device
  // A frame of 0.05 s is slow (0.05 * 25 = 1.25) and adds to slowSeconds; one of 0.03 s is neither
  // slow nor quick and takes from both sums, down to zero. About 80 such slow frames in a row
  // reach kPatience.
  auto count = [seconds](float& sum, bool counts) { sum = std::max(0.0f, sum + (counts ? seconds : -seconds)); };
  count(state.slowSeconds, seconds * kLeastFrameRate > 1);
  count(state.quickSeconds, seconds * kQuickFrameRate < 1);
  if (level > 0 && state.slowSeconds >= kPatience) Keep(level - 1);
}

void QualityGovernor::OnSceneLoading() {
  const int level = GraphicsSettings::QualityLevel();
  if (!s_State->isWatching || level >= UsualLevel()) return;
  kQuick.SetValue(kQuick + std::exchange(s_State->quickSeconds, 0.0f));
  if (kQuick < kWait) return;
  // The wait doubles with each trial: 120 s, 240, 480 and so on, up to 3600.
  kWait.SetValue(std::min(kWait * 2, kLongestWait));
  Keep(level + 1);
}

}  // namespace game::GameTools
