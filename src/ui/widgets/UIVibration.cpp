/*
 * Plays haptics through Vibrate only while a stored setting, on by default, allows it.
 */
#include "ui/widgets/UIVibration.h"

#include "engine/storage/Preferences.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

REGISTER(UIVibration);

static const PersistentBool s_IsEnabled{"vibrations", true};

bool UIVibration::IsEnabled() { return s_IsEnabled; }

void UIVibration::SetIsEnabled(bool value) {
  // An unchanged value costs no write to the preferences.
  if (IsEnabled() == value) return;
  s_IsEnabled.SetValue(value);
  Preferences::Save();
}

void UIVibration::Vibrate(HapticPreset preset) {
  if (IsEnabled()) Haptics::Play(preset);
}

}  // namespace game
