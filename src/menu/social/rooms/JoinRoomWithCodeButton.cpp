/*
 * Supplies the room's side of joining by code: the words of the question, the group that counts as
 * current, the request itself and the way to the room's screen.
 */
#include "menu/social/rooms/JoinRoomWithCodeButton.h"

#include "backend/client/modules/Group.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/RoomUI.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"

namespace game {

REGISTER(JoinRoomWithCodeButton);

Social::CodeQuestion JoinRoomWithCodeButton::Question() const {
  return {"Join room", "#to_join_room_pop_up", LoKeys::Join, "Enter room code"};
}

Shared<tessel::Group> JoinRoomWithCodeButton::CurrentGroup() const { return Social::Rooms().Current; }

void JoinRoomWithCodeButton::Join(const Text& code, const Callback<Shared<tessel::Group>>& onJoined,
                                  const Callback<tessel::ErrorResponse>& onError) {
  // Both callbacks go on untouched, so the caller of Join hears of success and failure alike.
  Social::Rooms().Join(code, onJoined, onError);
}

// The room's screen is shown last, after whatever the base does on joining.
void JoinRoomWithCodeButton::OnJoined() {
  JoinWithCodeButton::OnJoined();
  MenuManager::Inst()->roomUI->uiElement->Show();
}

}  // namespace game
