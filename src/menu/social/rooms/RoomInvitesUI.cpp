/*
 * Handles invitations and requests to join, and has the player follow his leader into a room.
 * Questions go through AskToAccept, whose answer is sent back to the one who asked; refusals are
 * told to the player. Several events may mean that he can follow now, and they all meet in
 * FollowLeader, which checks whether he is free to.
 */
#include "menu/social/rooms/RoomInvitesUI.h"

#include "backend/client/modules/Group.h"
#include "foundation/time/TaskMaster.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/data/FirstSteps.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"

namespace game {

REGISTER(RoomInvitesUI);

namespace {

constexpr float kArrival = 0.5f;  // s; by then the screen shows that he left for the practice room

}  // namespace

void RoomInvitesUI::OnInitialize() {
  TesselRooms& rooms = Social::Rooms();
  rooms.OnInvite.Add(this, &RoomInvitesUI::OnInvite);
  rooms.OnInviteResponse.Add(this, &RoomInvitesUI::OnInviteResponse);
  rooms.OnJoinRequest.Add(this, &RoomInvitesUI::OnJoinRequest);
  rooms.OnJoinResponse.Add(this, &RoomInvitesUI::OnJoinResponse);
  Social::Teams().OnJoined.Add(this, [this](const Shared<tessel::Group>&) { FollowLeader(); });  // after an outage
  Social::Friends().OnFriendStatusChanged.Add(this, [this](const auto&) { FollowLeader(); });    // after his match
  GameEvents::OnFTUE_StepFinished->Add(this, [this](int, const Text&) { FollowLeader(); });
  auto onReady = [this](bool isReady) {
    // The menu may close again within this half second, which is why FollowLeader checks IsReady
    // once more.
    if (isReady) TaskMaster::AddDelayed({this, &RoomInvitesUI::FollowLeader}, kArrival);
  };
  MenuManager::IsReady->AddListener({this, onReady}, true);
}

// Whoever plays, tries a hero or is on his way follows once he is back, and a new player once he has a name.
void RoomInvitesUI::FollowLeader() {
  if (MenuManager::IsReady->Value && !Social::IsLeavingMenu() && !FirstSteps::IsArriving())
    Social::Rooms().FollowLeader();
}

void RoomInvitesUI::OnInvite(const Info& info, const tessel::RoomInviteMessage& message) {
  // A forced invitation asks nothing and leads to the leader's room, under the same conditions as
  // the other triggers.
  if (message.force) return FollowLeader();
  // The answer comes after this handler has returned, so info and message are captured by value.
  auto answer = [=](bool accepted) { Social::Rooms().RespondToInvite(info.userId, message, accepted); };
  // True once the player is in that very room, when there is nothing left to accept.
  auto isThere = [=] { return Social::Rooms().Current && Social::Rooms().Current->GroupId == message.roomId; };
  Social::AskToAccept("{0} invited you to join a room", info.userId, {this, answer}, isThere);
}

void RoomInvitesUI::OnJoinRequest(const Info& info, const tessel::RoomJoinRequest&) {
  auto answer = [=](bool accepted) { Social::Rooms().SendJoinResponse(info.userId, accepted); };
  // While signed out, a missing room doesn't count as having left, so the question can outlast an
  // outage.
  auto hasLeft = [] { return Errands::IsSignedIn() && !Social::Rooms().Current; };
  Social::AskToAccept("{0} wants to join your room", info.userId, {this, answer}, hasLeft);
}

void RoomInvitesUI::OnInviteResponse(const Info& info, const tessel::RoomInviteResponse& response) {
  // Acceptance needs no word here.
  if (!response.accepted) Social::TellRejected(info.userId);
}

void RoomInvitesUI::OnJoinResponse(const Info& info, const tessel::RoomJoinResponse& response) {
  // This answer is judged by its code: an empty one means refusal.
  if (response.roomCode.IsEmpty()) Social::TellRejected(info.userId);
}

}  // namespace game
