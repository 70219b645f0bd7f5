/*
 * Lists the friends who could play along and handles the click that invites or joins them. Changes
 * to friends, their states, or the members of the player's team and room all lead to Rebuild,
 * which compares the rows with IsListed, refreshes and sorts them, and raises OnUpdated.
 * InviteOrJoin decides by the friend's group: if he is in one, it asks to join him, otherwise it
 * invites him to the player's room or team. Hindrance serves both the sorting and the click.
 */
#include "menu/social/friends/PotentialTeammateList.h"

#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "models/RoomExtensions.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(PotentialTeammateList);

using tessel::GroupState;

namespace {

bool IsListed(const Text& playerId) {
  // A friend may have no state yet, and then he isn't listed. Rebuild relies on this check when it
  // reads the state of a listed id without a test.
  Shared<FriendState> state = Social::Friends().States.Get(playerId);
  return Social::Friends().Profiles.Contains(playerId) && state && state->session != tessel::SessionState::LoggedOut &&
         !Social::Teams().HasMember(playerId) && !Social::Rooms().HasMember(playerId);
}

// Absent when he can be asked.
Text Hindrance(const tessel::PlayerStatusMessage& status) {
  // The first reason found is the one reported, so the group is looked at just for somebody in the
  // menu who may be disturbed.
  if (status.doNotDisturb) return "Player has enabled the Do not disturb";
  if (status.gameState != tessel::GameState::InMenu)
    return Format("Player is not in Menu, Game State: {0}", status.gameState);
  // Without a group there is no limit to reach. In a room with 6 members and a capacity of 6, the
  // test fails and the room counts as full.
  if (status.groupState == GroupState::Idle ||
      status.groupMemberCount < PotentialTeammateVisualizer::CapacityOf(status))
    return {};
  return status.groupState == GroupState::InRoom ? "Room is full" : "Team is full";
}

// First who can be asked, then who will be free soon.
auto PlaceOf(const PotentialTeammateVisualizer& view) {
  const PlayerProfileModel& profile = *view.Profile();
  // The state must exist, which holds for listed friends; Rebuild removes the other rows before it
  // sorts.
  const Shared<tessel::PlayerStatusMessage>& status = Social::Friends().States[profile.id]->playerStatus;
  bool canBeAsked = status && Hindrance(*status).IsAbsent();
  bool isPlaying = status && status->gameState != tessel::GameState::InMenu;
  // Compared from left to right: the group, then the name without regard to case, then the id, so
  // equal names keep a fixed order. A friend in the menu with room gets 0, one in a match 1, and
  // one who is in the menu but in a full team, or has sent no status, gets 2.
  return std::tuple(canBeAsked ? 0 : isPlaying ? 1 : 2, profile.displayName.FoldCase(), profile.id);
}

// Absent while there is room for another one where he would come to.
Text WhyNobodyMayCome() {
  // The room goes before the team: while the player is in a room, a full team is no obstacle.
  if (const Shared<RoomModel>& room = Social::Rooms().Room.Value)
    return RoomExtensions::IsFull(room->groups) ? Localization::Translate("#own_room_is_full") : Text();
  const Shared<tessel::Group>& team = Social::Teams().Current;
  bool isFull = team && team->Members.Count() >= TesselTeams::kMostMembers;
  return isFull ? Localization::Translate("#own_team_is_full") : Text();
}

template <class Groups>
void AskToJoin(Groups& groups, const Text& playerId) {
  Social::Toast(PotentialTeammateList::requestSent.Value());
  groups.SendJoinRequest(playerId);
}

}  // namespace

void PotentialTeammateList::OnSceneStart() {
  // Takes whatever arguments an event brings, so that one lambda serves events of different types.
  auto rebuild = [this](const auto&...) { Rebuild(); };
  TesselFriends& friends = Social::Friends();
  for (auto* event : {&friends.OnAdded, &friends.OnUpdated, &friends.OnRemoved}) event->Add(this, rebuild);
  friends.OnFriendStatusChanged.Add(this, rebuild);
  friends.OnFriendSessionStateChanged.Add(this, rebuild);
  auto follow = [&](auto& groups) {
    groups.OnJoined.Add(this, &PotentialTeammateList::OnJoined);
    groups.OnLeft.Add(this, rebuild);
    // OnJoined tells of later groups; one that the player is in already has to be followed by
    // hand.
    if (groups.Current) OnJoined(groups.Current);
  };
  follow(Social::Teams());
  follow(Social::Rooms());
  if (inviteButton) inviteButton->onClickKadraEvent.Add(this, &PotentialTeammateList::OnInviteClicked);
  if (parentElement) {
    parentElement->onShowKadraEvents.Add(this, &PotentialTeammateList::Rebuild);
    parentElement->onShowKadraEvents.Add(&friends, &TesselFriends::FetchProfiles);
  }
  Rebuild();
}

void PotentialTeammateList::OnJoined(const Shared<tessel::Group>& group) {
  // The event belongs to this one group, so it is subscribed anew for each group joined. Members
  // matter because IsListed leaves out those who are with the player already.
  group->OnMembersChanged.Add(this, [this](const auto&) { Rebuild(); });
  Rebuild();
}

Ref<PotentialTeammateVisualizer> PotentialTeammateList::Create(const Text& playerId) {
  Ref<PotentialTeammateVisualizer> element = ListVisualizerBase::Create(playerId);
  // Bound to the id alone; the friend's status is looked up at the click, not at the making of the
  // row.
  element->inviteActionButton->onClickKadraEvent.Add(this, [=, this] { InviteOrJoin(playerId); });
  return element;
}

void PotentialTeammateList::Rebuild() {
  // Events can still come in while Social is ending, and its friends are no longer to be read
  // then.
  if (Social::IsEnding()) return;
  // Goes through a copy, because Destroy changes Spawned during the loop.
  for (const Ref<PotentialTeammateVisualizer>& element : List(Spawned))
    if (Text id = element->Profile()->id; !IsListed(id)) Destroy(id);
  for (const auto& [id, profile] : Social::Friends().Profiles) {
    if (!IsListed(id)) continue;
    PotentialTeammateVisualizer& element = *GetOrCreate(id);
    element.Visualize(profile);
    element.SetStatus(Social::Friends().States[id]->playerStatus);
  }
  std::ranges::sort(Spawned, {}, [](const auto& element) { return PlaceOf(*element); });
  // Moving the rows to the end one after the other leaves them in sorted order: A, B, C become the
  // last three as A, B, C. The invite button has to follow them to stay last.
  for (const Ref<PotentialTeammateVisualizer>& element : Spawned) element->GetTransform()->MoveToLast();
  if (inviteButton) inviteButton->GetTransform()->MoveToLast();
  if (goToFriendsButton) goToFriendsButton->SetActive(Spawned.IsEmpty());
  OnUpdated.RaiseGuarded(Spawned);
}

void PotentialTeammateList::InviteOrJoin(const Text& playerId) {
  // Repeats the checks behind the row's button, as this method is public and the status may be
  // newer than the row.
  Shared<FriendState> state = Social::Friends().States.Get(playerId);
  if (!state || !state->playerStatus) return;
  if (Text why = Hindrance(*state->playerStatus); !why.IsAbsent()) return Log::Error(why);
  GroupState place = state->playerStatus->groupState;
  // The friend's own group decides first: if he is in a room or team, the player goes to him, and
  // the fullness of the player's own group doesn't matter. The id is copied, since the request is
  // sent from a callback.
  if (place == GroupState::InRoom) return Social::ConfirmIfInTeam([playerId] { AskToJoin(Social::Rooms(), playerId); });
  if (place == GroupState::InTeam) return Social::ConfirmIfInRoom([playerId] { AskToJoin(Social::Teams(), playerId); });
  // Here the friend would come to the player, so a full group of the player's is told to him and
  // nothing is sent.
  if (Text why = WhyNobodyMayCome(); !why.IsAbsent()) return Social::Toast(why);
  Social::Toast(inviteSent.Value());
  if (!Social::Rooms().Current) return Social::Teams().SendInvite(playerId);
  // Without a side the other overload is called, so an absent side is never sent as a number; side
  // 0 is a present value and is passed on.
  side ? Social::Rooms().SendInvite(playerId, side, false) : Social::Rooms().SendInvite(playerId, false);
}

void PotentialTeammateList::OnInviteClicked() { MenuManager::Inst()->freindAddUI->ShowInviteFirends(); }

}  // namespace game
