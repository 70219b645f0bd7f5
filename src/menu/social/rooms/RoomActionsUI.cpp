/*
 * Runs the room's screen: joining and leaving, the start of a match and requests to swap seats.
 * News from Rooms() arrives through the listeners added in OnInitialize, and OnRoomUpdated turns
 * the room's state into the label of the start button. A start is shown at once and taken back if
 * the request fails. m_IsBackFromMatch and m_IsTurningBack carry over between updates: the one
 * lets a leader end a match that is over, the other keeps a player from leaving twice.
 */
#include "menu/social/rooms/RoomActionsUI.h"

#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "foundation/time/TaskMaster.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/rooms/RoomAddMemberUI.h"
#include "menu/social/rooms/RoomGroupsUI.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomMemberOptionsUI.h"
#include "menu/social/rooms/RoomMemberUI.h"
#include "menu/social/rooms/RoomScreens.h"
#include "menu/social/rooms/RoomUI.h"
#include "models/RoomExtensions.h"
#include "models/TitleSettings.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/widgets/UIMaterialSwapper.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(RoomActionsUI);

using RoomScreens::CurrentRoom;
using Social::Rooms;

namespace {

// A yes in the last second still has some 5 s of that minute to arrive.
constexpr double kSwapTime = 55;  // s; the backend lets nobody swap who was asked a minute ago

Text Needs(const char* sentence, int players) {
  return Format(Localization::Count(sentence, players), LocalizationOrder::FixOrder(players));
}

// Absent when the match can start. Bots don't count.
Text WhoIsMissing(const RoomModel& room) {
  const RoomSettings& rules = RoomScreens::Rules();
  int total = 0;
  for (const Shared<RoomMemberGroup>& group : room.groups) {
    int players = 0;
    for (const Shared<RoomMember>& spot : group->members) players += RoomExtensions::IsUser(*spot);
    // Groups with a single seat are exempt and count only towards the total. With a minimum of 2,
    // a team of three seats holding one player and two bots is refused, and so is an empty one.
    if (group->members.Count() > 1 && players < rules.minPlayersPerTeam)
      return Needs("#teams_should_have_X_players", rules.minPlayersPerTeam);
    total += players;
  }
  return total < rules.minPlayers ? Needs("#there_should_be_X_players", rules.minPlayers) : Text();
}

// While no match has been assigned yet this is false, so nobody is sent away too early.
bool StartedWithoutPlayer(const RoomModel& room) {
  return room.state != RoomState::Idle && room.assignedMatch &&
         !room.assignedMatch->userIds.Contains(LocalPlayerInfo::PlayerID());
}

// Only those who still have a spot in the room count. If B and C were in the match and B has left
// the room, C alone keeps it going; once C leaves too, it is false.
bool IsAnotherInMatch(const RoomModel& room) {
  return room.assignedMatch && room.assignedMatch->userIds.Find([&](const Text& userId) {
    return userId != LocalPlayerInfo::PlayerID() && RoomExtensions::TryGetSpot(room.groups, userId);
  });
}

void Refuse(const Text& why) { UIPopup::Notification()->Clear().SetTitleValue(why).Open(); }

}  // namespace

void RoomActionsUI::OnInitialize() {
  Rooms().OnSwapSpotsRequest.Add(this, &RoomActionsUI::OnSwapSpotsRequest);
  Rooms().OnJoined.Add(this, &RoomActionsUI::OnRoomJoined);
  Rooms().OnLeft.Add(this, &RoomActionsUI::OnRoomLeft);
  Rooms().OnCurrentLeaderChanged.Add(this, &RoomActionsUI::OnCurrentLeaderChanged);
  Rooms().Room.AddListener({this, &RoomActionsUI::OnRoomUpdated}, true);
  Manager()->uiElement->onShowKadraEvents.Add(this, [] {  // a prize may have covered it while he was put out
    if (!Rooms().Current) MenuManager::Inst()->roomListUI->uiElement->Show();
  });
  if (Rooms().Current) TaskMaster::AddFrameDelayed({this, &RoomActionsUI::ReturnToRoom});  // the menu opens at home

  for (const auto& button : leaveButtons) button->onClickKadraEvent.Add(this, &RoomActionsUI::OnLeaveRoomClicked);
  for (const auto& button : copyIdButtons) button->onClickKadraEvent.Add(this, &RoomActionsUI::OnCopyRoomIdClicked);
  startMatchButton->onClickKadraEvent.Add(this, &RoomActionsUI::OnStartMatchClicked);

  // Set here alone, as the screen is set up: only a match that was on by then can be one he has
  // come back from. A match that starts later must not be reset.
  m_IsBackFromMatch = CurrentRoom() && CurrentRoom()->state == RoomState::InMatch;
  ResetStaleMatch();
}

// The leader has come back from the room's match. While others are in it, it goes on.
void RoomActionsUI::ResetStaleMatch() {
  const Shared<RoomModel>& room = CurrentRoom();
  if (!room || !m_IsBackFromMatch) return;
  // Once the room has left the match by itself, the flag is down for good.
  m_IsBackFromMatch = room->state == RoomState::InMatch;
  // If he isn't the leader, or others still play, the flag stays up, and the next update of the
  // room or change of leader tries again.
  if (!m_IsBackFromMatch || !Rooms().IsLeader() || IsAnotherInMatch(*room)) return;
  // Lowered before the request, so that updates arriving meanwhile don't send it again.
  m_IsBackFromMatch = false;
  Log::Info("Room state was not reset for some reason, setting to idle manually");
  auto settings = Shared<tessel::UpdateRoomSettings>::Make(tessel::UpdateRoomSettings{.state = RoomState::Idle});
  RoomScreens::Requests().Update.Execute({.id = room->id, .settings = settings}, {},
                                         TesselManager::Inst()->Error->Unasked());
}

// ---- What the backend tells

void RoomActionsUI::ReturnToRoom() {
  // This runs a frame after it was asked for, and the room may be gone by then.
  if (Social::IsEnding() || !Rooms().Current) return;
  ShowRoom(*Rooms().Current);
  ShowIsLeader();
}

void RoomActionsUI::OnRoomJoined(const Shared<tessel::Group>& group) {
  if (Social::IsEnding()) return;
  Social::Toast(Localization::Translate(Rooms().IsLeader() ? "Room Created" : "You joined the room"));
  ShowRoom(*group);
}

void RoomActionsUI::ShowRoom(const tessel::Group& group) {
  // Leaving the last room may have set it. Left so, it would block the way out of this one in
  // OnRoomUpdated.
  m_IsTurningBack = false;
  Manager()->uiElement->Show();
  ShowIsInRoom(true);
  for (const auto& label : roomCodeText)
    label->SetTextValue(LocalizationOrder::FixOrder(Social::CodeOf(group.GroupId)));
}

void RoomActionsUI::OnRoomLeft(const Shared<tessel::Group>&) {
  if (Social::IsEnding()) return;
  // These two belong to the room he has just left, so they close even if he isn't taken to the
  // list.
  Manager()->groupsUI->addMemberUI->uiElement->Hide();
  Manager()->groupsUI->memberOptionsUI->uiElement->Hide();
  // If something covers the room's screen, he isn't pulled away from it. The handler in
  // OnInitialize leads him to the list when the screen is shown again.
  if (Manager()->uiElement->IsVisible()) MenuManager::Inst()->roomListUI->uiElement->Show();
  ShowIsInRoom(false);
}

void RoomActionsUI::ShowIsInRoom(bool isInRoom) {
  for (const auto& button : copyIdButtons) button->GetObject()->SetActive(isInRoom);
  for (const auto& button : leaveButtons) button->GetObject()->SetActive(isInRoom);
  for (const auto& label : roomCodeText) label->GetObject()->SetActive(isInRoom);
}

void RoomActionsUI::OnCurrentLeaderChanged(const Text&, const Text&) {
  if (Social::IsEnding()) return;
  ShowIsLeader();
  ResetStaleMatch();
  // Whoever is alone in the room, as after creating it, needs no such news.
  if (Rooms().IsLeader() && Rooms().Current->Members.Count() > 1)
    Social::Toast(Localization::Translate("You became the leader"));
}

// Only the look differs. The button still takes clicks from the others, and OnStartMatchClicked
// tells them why nothing starts.
void RoomActionsUI::ShowIsLeader() { startMatchButtonMaterial->SwapMaterial(Rooms().IsLeader() ? -1 : 0); }

void RoomActionsUI::OnRoomUpdated(const Shared<RoomModel>& room) {
  if (Social::IsEnding() || UISceneLoader::IsQuitting()) return;
  if (room && StartedWithoutPlayer(*room)) {
    Social::Toast(Localization::Translate("#cant_join_match_started"));
    auto leave = [this] {
      // Several updates may each queue this before the first has run. That one sets the flag, and
      // the rest stop here.
      if (!Rooms().Current || std::exchange(m_IsTurningBack, true)) return;  // a second request would only fail
      Rooms().Leave();
      MenuManager::Inst()->roomListUI->CleanCache();
    };
    // Put off by a frame, so that the room isn't left in the middle of its own update.
    TaskMaster::AddFrameDelayed({this, leave});
    return;
  }
  ResetStaleMatch();
  // No room counts as Idle, so the label goes back to "Start".
  switch (room ? room->state : RoomState::Idle) {
    case RoomState::Idle:
      return matchStatusText->SetKey("Start");
    case RoomState::Allocating:
      return matchStatusText->SetKey("Connecting...");
    case RoomState::InMatch:
      return matchStatusText->SetKey("brawling");
  }
}

void RoomActionsUI::OnSwapSpotsRequest(const tessel::DirectMessageInfo& info, const tessel::RoomAskSwapSpotsMessage&) {
  if (Social::IsEnding()) return;
  auto status = Rooms().GetMemberStatus(info.userId);
  if (!status) return Log::Error("Unable to find the member status");
  if (!CurrentRoom() || !RoomExtensions::TryGetSpot(CurrentRoom()->groups, info.userId))
    return Log::Error("Unable to find the member spot");
  if (!Manager()->groupsUI->ViewOf(info.userId)) return Log::Error("Unable to find the member UI");
  // Reads the room without a check, so a caller must first know that there is one. The test above
  // and the one in isMoot see to that.
  auto seatOf = [](const Text& userId) { return RoomExtensions::TryGetSpot(CurrentRoom()->groups, userId); };
  // The player's own seat is noted now, the other's is looked up each time. Asked from seat 5 for
  // seat 2, the question lapses once he sits in 2 or has no seat.
  auto isMoot = [=, wanted = seatOf(LocalPlayerInfo::PlayerID())] {
    if (Social::IsEnding() || !CurrentRoom()) return true;
    RoomSpot seat = seatOf(info.userId);
    return !seat || seat == wanted;  // he has gone, or got it: both may have asked
  };
  // Holds the id and not the view, which may have changed by the time he answers. If there is none
  // any more, a yes does nothing.
  auto swap = [=, this] {
    if (Ref<RoomMemberUI> view = Manager()->groupsUI->ViewOf(info.userId)) view->SwapSpots();
  };
  IncomingQuestions::Inst()->Ask(
      {.senderId = info.userId,
       .text = Format(Localization::Translate("#room_X_wants_to_swap"), PlayerName::Coloured(status->playerName)),
       .yes = "Swap",
       .onYes = {this, swap},
       .worth = kSwapTime,
       .isMoot = isMoot});
}

// ---- Buttons

void RoomActionsUI::OnLeaveRoomClicked() {
  Social::Confirm("#leaveConfirm", [] { Rooms().Leave(); });
}

void RoomActionsUI::OnCopyRoomIdClicked() {
  if (Rooms().Current) Social::CopyCode(Social::CodeOf(Rooms().Current->GroupId).ToLower());
}

void RoomActionsUI::OnStartMatchClicked() {
  // A pointer of its own, not a reference: takeBack needs this very model to compare with later.
  Shared<RoomModel> room = CurrentRoom();
  if (!Rooms().Current || !room) return;
  if (!Rooms().IsLeader()) return Refuse(RoomScreens::LeaderOnly());
  // This also stops a second click, since the first has already set Allocating below.
  if (room->state != RoomState::Idle) return;
  if (Text missing = WhoIsMissing(*room); !missing.IsAbsent()) return Refuse(missing);
  // Set before the backend answers, so that "Connecting..." appears at once.
  room->state = RoomState::Allocating;
  OnRoomUpdated(room);
  auto takeBack = [room](const tessel::ErrorResponse&) {
    // Compares the models themselves: if another has taken this one's place, its state is newer
    // and must stay.
    if (CurrentRoom() != room) return;  // the backend has spoken since
    room->state = RoomState::Idle;
    // Raised through Room, so that OnRoomUpdated puts "Start" back and other listeners hear of it
    // too.
    Rooms().Room.RaiseOnUpdated();
  };
  // Bound to Rooms() and not to this screen: taking the state back concerns the room's model
  // alone.
  Rooms().AssignMatch({&Rooms(), takeBack});
}

}  // namespace game
