#include "ui/settings/QualityGovernor.h"

#include "engine/graphics/Window.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"
#include "ui/settings/GraphicsSettings.h"

namespace game::GameTools {
namespace {

constexpr const char* kKey = "quality_level";
constexpr int kLeastFrameRate = 25;
constexpr float kPatience = 4;  // seconds of slow frames, beyond those of quick ones

struct State {
  bool isWatching = false;
  float slowSeconds = 0;
};
PerWorld<State> s_State;

void Keep(int level) {
  GraphicsSettings::SetQualityLevel(level);
  Preferences::SetInt(kKey, GraphicsSettings::QualityLevel());
}

}  // namespace

void QualityGovernor::Start() {
  std::string wanted = WorldSettings::Current->ArgumentAfter("-quality");
  s_State->isWatching = wanted.empty();
  if (!wanted.empty()) return Keep(std::atoi(wanted.c_str()));
  GraphicsSettings::SetQualityLevel(
      Preferences::GetInt(kKey, Window::DrawsInSoftware() ? 0 : GraphicsSettings::QualityLevel()));
}

void QualityGovernor::WatchFrame() {
  State& state = *s_State;
  int level = GraphicsSettings::QualityLevel(), limit = GraphicsSettings::MaxFrameRate();
  if (!state.isWatching || level == 0 || (limit > 0 && limit <= kLeastFrameRate)) return;
  float seconds = std::min(Clock::RealDelta(), 0.25f);  // loading and pauses say nothing of the device
  state.slowSeconds = std::max(0.0f, state.slowSeconds + (seconds * kLeastFrameRate > 1 ? seconds : -seconds));
  if (state.slowSeconds < kPatience) return;
  state.slowSeconds = 0;
  Keep(level - 1);
}

}  // namespace game::GameTools
