#include "menu/shell/settings/SettingsManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(SettingsManager);

}  // namespace game
