#include "ui/widgets/UIVibration.h"

#include "engine/storage/Preferences.h"

namespace game {

REGISTER(UIVibration);

bool UIVibration::IsEnabled() { return Preferences::GetInt("vibrations", 1) > 0; }

void UIVibration::SetIsEnabled(bool value) {
  if (IsEnabled() == value) return;
  Preferences::SetInt("vibrations", value);
  Preferences::Save();
}

void UIVibration::Vibrate(HapticPreset preset) {
  if (IsEnabled()) Haptics::Play(preset);
}

}  // namespace game
