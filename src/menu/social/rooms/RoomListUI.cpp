#include "menu/social/rooms/RoomListUI.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(RoomListUI);

}  // namespace game
