#include "ui/widgets/UIVibration.h"

#include "foundation/prefs/PersistentValue.h"

namespace game {

namespace {

const PersistentInt s_Vibrations{"vibrations", 1};

}  // namespace

bool UIVibration::IsEnabled() { return s_Vibrations > 0; }

void UIVibration::SetIsEnabled(bool value) {
  if (value != IsEnabled()) s_Vibrations.SetValue(value);
}

}  // namespace game
