/*
 * Turns the chosen settings into a request for a new room. A click first passes ConfirmIfInTeam,
 * which gets CreateRoom as its callback.
 */
#include "menu/social/rooms/RoomCreateUI.h"

#include "menu/social/Social.h"
#include "menu/social/rooms/RoomScreens.h"
#include "online/LocalPlayerInfo.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"

namespace game {

REGISTER(RoomCreateUI);

void RoomCreateUI::OnFirstFrame() {
  RoomSettingsBaseUI::OnFirstFrame();
  createButton->onClickKadraEvent.Add(this, &RoomCreateUI::OnCreateRoomClicked);
}

void RoomCreateUI::OnCreateRoomClicked() { Social::ConfirmIfInTeam({this, &RoomCreateUI::CreateRoom}); }

void RoomCreateUI::CreateRoom() {
  std::optional<tessel::UpdateRoomSettings> settings = GetUpdateRoomSettings();
  // Without settings nothing is sent and the panel stays open.
  if (!settings) return;
  tessel::CreateRoomRequest request{.settings = Shared<tessel::UpdateRoomSettings>::Make(*settings),
                                    .groups = RoomScreens::FreeSeats()};
  // The player sits down in the request itself, on side 0, seat 0, so FreeSeats has to give at
  // least one side with one seat.
  request.groups.First()->members.First()->Set(LocalPlayerInfo::PlayerID());
  Social::Rooms().Create(request);
  uiElement->Hide();
}

}  // namespace game
