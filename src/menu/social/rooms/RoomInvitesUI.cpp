#include "menu/social/rooms/RoomInvitesUI.h"

#include "backend/protocol/Statuses.h"
#include "menu/social/Social.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"

namespace game {

REGISTER(RoomInvitesUI);

void RoomInvitesUI::OnInitialize() {
  TesselRooms& rooms = Social::Rooms();
  rooms.OnInvite.Add(this, &RoomInvitesUI::OnInvite);
  rooms.OnInviteResponse.Add(this, &RoomInvitesUI::OnInviteResponse);
  rooms.OnJoinRequest.Add(this, &RoomInvitesUI::OnJoinRequest);
  rooms.OnJoinResponse.Add(this, &RoomInvitesUI::OnJoinResponse);
}

void RoomInvitesUI::OnInvite(const Info& info, const tessel::RoomInviteMessage& message) {
  if (Social::Friends().MyStatus->doNotDisturb) return;
  auto answer = [=](bool accepted) { Social::Rooms().RespondToInvite(info.userId, message, accepted); };
  if (message.force) return answer(true);  // his team's leader takes him along
  Social::AskToAccept("{0} invited you to join a room", info.userId, {this, answer});
}

void RoomInvitesUI::OnJoinRequest(const Info& info, const tessel::RoomJoinRequest&) {
  auto answer = [=](bool accepted) { Social::Rooms().SendJoinResponse(info.userId, accepted); };
  Social::AskToAccept("{0} wants to join your room", info.userId, {this, answer});
}

void RoomInvitesUI::OnInviteResponse(const Info& info, const tessel::RoomInviteResponse& response) {
  if (!response.accepted) Social::TellRejected(info.userId);
}

void RoomInvitesUI::OnJoinResponse(const Info& info, const tessel::RoomJoinResponse& response) {
  if (response.roomCode.IsEmpty()) Social::TellRejected(info.userId);
}

}  // namespace game
