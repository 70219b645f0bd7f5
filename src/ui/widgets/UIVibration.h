#pragma once

#include "engine/input/Haptics.h"
#include "foundation/core/Engine.h"

namespace game {

// What the player feels, unless he has switched it off.
class UIVibration {
 public:
  static bool IsEnabled();
  static void SetIsEnabled(bool value);
  static void Vibrate(HapticPreset preset) {
    if (IsEnabled()) Haptics::Play(preset);
  }
};

}  // namespace game
