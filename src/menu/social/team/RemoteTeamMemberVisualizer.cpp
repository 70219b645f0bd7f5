/*
 * Draws one of the other team members and offers to befriend, promote or kick him. The panel is
 * bound to a place among the mates, not to a person, so Refresh looks up who holds that place
 * whenever members or statuses change, the team is joined or left, or the options open. The
 * buttons then act on m_MemberId.
 */
#include "menu/social/team/RemoteTeamMemberVisualizer.h"

#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Statuses.h"
#include "menu/social/Social.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "online/LocalPlayerInfo.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"

namespace game {

REGISTER(RemoteTeamMemberVisualizer);

void RemoteTeamMemberVisualizer::OnSceneStart() {
  TeamMemberVisualizer::OnSceneStart();
  addFriendButton->onClickKadraEvent.Add(this, &RemoteTeamMemberVisualizer::OnAddFriendClicked);
  setLeaderButton->onClickKadraEvent.Add(this, &RemoteTeamMemberVisualizer::OnSetLeaderClicked);
  kickButton->onClickKadraEvent.Add(this, &RemoteTeamMemberVisualizer::OnKickClicked);
  // Opening the options refreshes first, so the buttons fit the mate who holds the place now.
  memberOptions->onShowKadraEvents.Add(this, &RemoteTeamMemberVisualizer::Refresh);
  arenaElement->onHideKadraEvents.Add(memberOptions.Get(), &UIElementBase::Hide);
  Refresh();
}

void RemoteTeamMemberVisualizer::OnJoined(const Shared<tessel::Group>& group) {
  TeamMemberVisualizer::OnJoined(group);
  // Without a group there are no events to follow.
  if (!group) return;
  auto refresh = [this](const auto&) { Refresh(); };
  group->OnMembersChanged.Add(this, refresh);
  group->OnStatusChanged.Add(this, refresh);
  Refresh();
}

void RemoteTeamMemberVisualizer::OnLeft(const Shared<tessel::Group>& group) {
  TeamMemberVisualizer::OnLeft(group);
  Refresh();
}

void RemoteTeamMemberVisualizer::OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId) {
  if (Social::IsLeavingMenu()) return;
  TeamMemberVisualizer::OnLeaderChanged(leaderId, oldLeaderId);
  // Kicking and handing over the lead are for the leader, so both buttons follow whether the
  // player is he.
  for (const Ref<UIButtonBase>& button : {kickButton, setLeaderButton})
    button->SetInteractable(leaderId == LocalPlayerInfo::PlayerID());
}

Text RemoteTeamMemberVisualizer::FindMember() const {
  int index = 0;
  if (const Shared<tessel::Group>& team = Social::Teams().Current)
    for (const Text& memberId : team->Members)
      if (memberId != LocalPlayerInfo::PlayerID() && index++ == memberIndex) return memberId;
  return {};
}

void RemoteTeamMemberVisualizer::Refresh() {
  if (Social::IsLeavingMenu()) return;
  Text memberId = FindMember();
  if (memberId != m_MemberId) memberOptions->Hide();  // or the wrong one is kicked
  if (Shared<Status> status = Social::Teams().GetMemberStatus(memberId)) {
    Visualize(memberId, *status);
    // Sets the leader's buttons for the mate just drawn; the old leader is left absent because the
    // lead hasn't changed hands.
    OnLeaderChanged(Social::Teams().Current->Leader, {});
  } else {
    Clear();
  }
  // Off for an empty place and for someone who is already among the friends.
  addFriendButton->SetInteractable(!memberId.IsAbsent() && !Social::Friends().Profiles.Contains(memberId));
}

void RemoteTeamMemberVisualizer::OnKickClicked() {
  // Uses the id held rather than searching by index again, which could by now give another mate.
  Social::Groups().KickMember(Social::Teams().Current->GroupId, m_MemberId, {}, Social::ErrorPopup());
}

void RemoteTeamMemberVisualizer::OnSetLeaderClicked() {
  Social::Groups().ChangeLeader(Social::Teams().Current->GroupId, m_MemberId, {}, Social::ErrorPopup());
}

void RemoteTeamMemberVisualizer::OnAddFriendClicked() { AddFriendsUI::AddFriend(m_MemberId); }

}  // namespace game
