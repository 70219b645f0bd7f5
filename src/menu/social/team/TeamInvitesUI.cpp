/*
 * Routes four kinds of team message between Social::Teams() and the player. Invitations and join
 * requests go to Social::AskToAccept, together with a callback that sends his answer back to the
 * sender. The two kinds of response need a notice only when they are refusals; an accepted one
 * passes silently.
 */
#include "menu/social/team/TeamInvitesUI.h"

#include "backend/client/modules/Group.h"
#include "menu/social/Social.h"
#include "online/Errands.h"
#include "online/social/TesselTeams.h"

namespace game {

REGISTER(TeamInvitesUI);

void TeamInvitesUI::OnSceneStart() {
  TesselTeams& teams = Social::Teams();
  teams.OnInvite.Add(this, &TeamInvitesUI::OnInvite);
  teams.OnInviteResponse.Add(this, &TeamInvitesUI::OnInviteResponse);
  teams.OnJoinRequest.Add(this, &TeamInvitesUI::OnJoinRequest);
  teams.OnJoinResponse.Add(this, &TeamInvitesUI::OnJoinResponse);
}

void TeamInvitesUI::OnInvite(const Info& info, const tessel::TeamInviteMessage& msg) {
  auto answer = [=](bool accepted) { Social::Teams().RespondToInvite(info.userId, msg.teamCode, accepted); };
  // The team code is the same value as the GroupId, so this holds once he is in the very team he
  // was invited to.
  auto isThere = [=] { return Social::Teams().Current && Social::Teams().Current->GroupId == msg.teamCode; };
  Social::AskToAccept("{0} invited you to join a team", info.userId, {this, answer}, isThere);
}

void TeamInvitesUI::OnJoinRequest(const Info& info, const tessel::TeamJoinRequest&) {
  auto answer = [=](bool accepted) { Social::Teams().SendJoinResponse(info.userId, accepted); };
  // Having no team counts as having left only while he is signed in.
  auto hasLeft = [] { return Errands::IsSignedIn() && !Social::Teams().Current; };
  Social::AskToAccept("{0} wants to join your team", info.userId, {this, answer}, hasLeft);
}

void TeamInvitesUI::OnInviteResponse(const Info& info, const tessel::TeamInviteResponse& resp) {
  if (!resp.accepted) Social::TellRejected(info.userId);
}

void TeamInvitesUI::OnJoinResponse(const Info& info, const tessel::TeamJoinResponse& resp) {
  // This message is judged by its code, not by a flag: an empty one is the refusal.
  if (resp.teamCode.IsEmpty()) Social::TellRejected(info.userId);
}

}  // namespace game
