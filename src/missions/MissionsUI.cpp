/*
 * Registers MissionsUI, whose members are all declared in its header.
 */
#include "missions/MissionsUI.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(MissionsUI);

}  // namespace game
