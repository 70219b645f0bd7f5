#pragma once

#include "engine/base/List.h"
#include "engine/base/Names.h"

namespace engine {

enum class HapticPreset {
  None = -1,
  Selection,
  Success,
  Warning,
  Failure,
  LightImpact,
  MediumImpact,
  HeavyImpact,
  RigidImpact,
  SoftImpact,
};
ENUM_NAMES(HapticPreset, None, Selection, Success, Warning, Failure, LightImpact, MediumImpact, HeavyImpact,
           RigidImpact, SoftImpact)

// What the player feels in the hand. Devices without a motor feel nothing, but remember what was asked of them.
class Haptics {
 public:
  static void Initialize();                      // before it nothing is played
  static void SetFallback(HapticPreset preset);  // where a device knows only one pulse
  static HapticPreset Fallback();
  static void Play(HapticPreset preset);
  static void Vibrate();  // plainly

  static const List<HapticPreset>& Played();  // the latest; a plain vibration is None
};

}  // namespace engine
