/*
 * Keeps for each world a log of the presets asked for, dropping the oldest once it holds
 * kRemembered.
 */
#include "engine/input/Haptics.h"

#include "engine/base/PerWorld.h"

namespace engine {
namespace {

constexpr int kRemembered = 100;

struct State {
  bool isReady = false;
  HapticPreset fallback = HapticPreset::None;
  List<HapticPreset> played;

  void Add(HapticPreset preset) {
    if (played.Count() == kRemembered) played.RemoveAt(0);
    played.Add(preset);
  }
};
PerWorld<State> s_State;

}  // namespace

void Haptics::Initialize() { s_State->isReady = true; }
void Haptics::SetFallback(HapticPreset preset) { s_State->fallback = preset; }
HapticPreset Haptics::Fallback() { return s_State->fallback; }

// None is dropped here, so a None in the log can only come from Vibrate, which doesn't wait for
// Initialize either.
void Haptics::Play(HapticPreset preset) {
  if (s_State->isReady && preset != HapticPreset::None) s_State->Add(preset);
}
void Haptics::Vibrate() { s_State->Add(HapticPreset::None); }

const List<HapticPreset>& Haptics::Played() { return s_State->played; }

}  // namespace engine
