#include "ui/widgets/UIVibration.h"

#include "foundation/prefs/PersistentValue.h"

namespace game {

namespace {

const PersistentBool s_Vibrations{"vibrations", true};

}  // namespace

bool UIVibration::IsEnabled() { return s_Vibrations; }

void UIVibration::SetIsEnabled(bool value) {
  if (value != IsEnabled()) s_Vibrations.SetValue(value);
}

}  // namespace game
