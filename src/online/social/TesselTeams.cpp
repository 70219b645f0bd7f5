/*
 * Makes, joins and leaves the player's team, and hands its members over to a room when he enters
 * one. Invitations sent without a team wait in pendingInvites until Create has answered. On
 * entering a room, OnRoomsJoined lets a leader invite the others by force and then leaves the
 * team; at the receiving end, TesselRooms asks WasLeaderJustNow whether to believe that.
 */
#include "online/social/TesselTeams.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"

namespace game {

using tessel::Group;

void TesselTeams::OnInitialize() {
  TesselGroup::OnInitialize();
  m_Manager->Rooms->OnJoined.Add(this, &TesselTeams::OnRoomsJoined);
  Client().Client->Messages.AddListener<tessel::GroupMemberKickedOutMessage>(
      this, [this](int, const tessel::GroupMemberKickedOutMessage& message) {
        if (message.kickedUserId == LocalPlayerInfo::PlayerID()) removedFrom = message.groupId;
      });
  OnCurrentLeaderChanged.Add(this, [this](const Text&, const Text& previousId) {
    // At joining there is no previous leader, and nothing is noted. At leaving, the old leader is
    // noted as well.
    if (!previousId.IsEmpty()) m_LedUntil.Set(previousId, Clock::Real());
  });
}

void TesselTeams::OnError(const tessel::ErrorResponse& error) {
  // Otherwise those invited in vain would be called into a team made later for another reason.
  pendingInvites.Clear();
  TesselGroup::OnError(error);
}

// Whoever asks again before the answer gets the same one.
void TesselTeams::Create(const GroupCallback& callback) {
  if (Current) return Tools::SafeInvoke(callback, Shared(Current));
  m_AwaitingTeam.push_back(callback);
  // Two calls in a row send one request: the second finds two waiting and returns, and the one
  // answer serves both.
  if (m_AwaitingTeam.size() > 1) return;
  auto onCreated = [this](const Shared<Group>& team) {
    // The list is emptied before the callbacks run, so one that calls Create does not change the
    // list being walked.
    for (const GroupCallback& each : std::exchange(m_AwaitingTeam, {})) Tools::SafeInvoke(each, Shared(team));
  };
  auto onFailed = [this](const tessel::ErrorResponse& error) {
    // Left filled, the list would keep later calls from sending a request. Those waiting are not
    // called back.
    m_AwaitingTeam.clear();
    OnError(error);
  };
  Client().Groups->Create(TEAM_PREFIX, tessel::CreateGroupOptions::UseNameAsGenerateIdPrefix, nullptr,
                          {this, onCreated}, {this, onFailed});
}

void TesselTeams::Join(const Text& groupId, const GroupCallback& callback, const ErrorCallback& onError) {
  SwitchTo(groupId, callback, onError,
           [=, this](const Text& id, const ErrorCallback& failed) { Client().Groups->Join(id, callback, failed); });
}

void TesselTeams::RequestLeave(const Text& groupId, const Callback<>& callback) {
  Client().Groups->Leave(groupId, callback, ToastUnlessGone());
}

void TesselTeams::SendInvite(const Text& userId) {
  if (HasMember(userId)) return Log::Error("User is already a member");
  if (Current) return Invite(userId, {.teamCode = Current->GroupId});
  pendingInvites.Add(userId);
  // Several invitations queue this callback several times; the first run takes the whole set and
  // the others find it empty.
  Create({this, &TesselTeams::SendPendingInvites});
}

void TesselTeams::SendPendingInvites(const Shared<Group>& team) {
  for (const Text& userId : std::exchange(pendingInvites, {})) Invite(userId, {.teamCode = team->GroupId});
}

void TesselTeams::RespondToInvite(const Text& userId, const Text& groupId, bool accepted) {
  accepted ? Join(groupId) : Refuse(userId);
}

void TesselTeams::OnRoomsJoined(const Shared<Group>&) {
  // The invitations must go out before Leave, while Current still lists the members.
  if (IsLeader())
    for (const Text& member : Current->Members)
      if (member != LocalPlayerInfo::PlayerID()) m_Manager->Rooms->SendInvite(member, true);
  Leave();
}

bool TesselTeams::MayStart() const { return !Current || IsLeader(); }

Shared<TesselTeams::Status> TesselTeams::LeaderStatus() const {
  // Past MayStart there is a Current, led by somebody else.
  return MayStart() ? nullptr : GetMemberStatus(Current->Leader);
}

void TesselTeams::SetReady(bool isReady) {
  MyStatus->SetReady(isReady);
  PublishMyStatus();
}

bool TesselTeams::WasLeaderJustNow(const Text& userId) const {
  constexpr double kJustNow = 10;  // s
  const double* until = m_LedUntil.Find(userId);
  // A lead that ended 4 s ago still counts, one that ended 12 s ago does not.
  return (Current && Current->Leader == userId) || (until && Clock::Real() - *until < kJustNow);
}

}  // namespace game
