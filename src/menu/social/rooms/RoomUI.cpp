#include "menu/social/rooms/RoomUI.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(RoomUI);

}  // namespace game
