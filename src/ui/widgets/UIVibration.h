#pragma once

#include "engine/input/Haptics.h"
#include "ui/core/ActionTriggerBase.h"

namespace game {

// Lets the player feel a button or toggle, unless he has switched that off.
//   UIVibration::Vibrate(HapticPreset::Success);
class UIVibration : public ActionTriggerBase {
  DESCRIBED(UIVibration, ActionTriggerBase)

 public:
  FIELD(type, HapticPreset) = HapticPreset::Selection;

  static bool IsEnabled();
  static void SetIsEnabled(bool value);

  static void Vibrate(HapticPreset preset);
  void Invoke() override { Vibrate(type); }
  CALLABLE(VibrateKadra) void VibrateKadra() { Haptics::Vibrate(); }  // plainly, whatever the player chose
};

}  // namespace game
