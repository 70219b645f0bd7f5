/*
 * Keeps the model of the player's room and takes him into and out of rooms. Followed answers and
 * pushed updates must pass IsOwn before they reach Room, while the reply to Create goes there
 * directly; OnRoomUpdated then checks that the player has a spot in it. A forced invitation from
 * the team's leader is stored by OnInviteReceived as m_Summons, and FollowLeader later turns it
 * into a join. Teams and rooms exclude each other: OnInitialize has the room left when a team is
 * joined.
 */
#include "online/social/TesselRooms.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "foundation/core/Tools.h"
#include "models/RoomExtensions.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"

namespace game {

using tessel::ErrorResponse;
using tessel::Group;
using tessel::JoinRoomRequest;
using tessel::RoomAskSwapSpotsMessage;
using tessel::RoomInviteMessage;
using tessel::RoomPingValue;

namespace {

// A friend whose state or status is unknown counts as not playing, so FollowLeader does not wait
// for him.
bool IsPlaying(const TesselFriends& friends, const Text& userId) {
  Shared<FriendState> state = friends.States.Get(userId);
  return state && state->playerStatus && state->playerStatus->gameState == tessel::GameState::Brawling;
}

}  // namespace

void TesselRooms::OnInitialize() {
  TesselGroup::OnInitialize();
  Client().DirectMessages->Inbox.AddListener<RoomAskSwapSpotsMessage>(
      this,
      [this](const Info& info, const RoomAskSwapSpotsMessage& ask) { OnSwapSpotsRequest.RaiseGuarded(info, ask); });
  Client().Client->Messages.AddListener<tessel::RoomUpdatedMessage>(this, &TesselRooms::OnRoomUpdatedMessage);
  tessel::UserRooms& rooms = *Client().Rooms;
  // The fold adds the same handler to each request passed in, so whoever sends one of them, its
  // answer updates Room without a callback of its own.
  auto follow = [this](auto&... requests) { (requests.OnResponse.Add(this, &TesselRooms::OnRoomResponse), ...); };
  follow(rooms.Update, rooms.Fetch, rooms.TakeSpot, rooms.ModifyGroups, rooms.ModifyMember, rooms.AssignMatch);
  m_Manager->Teams->OnJoined.Add(this, &TesselRooms::OnTeamJoined);
  m_Manager->Teams->OnLeft.Add(this, [this](const Shared<Group>&) {
    if (Client().Auth->IsLoggedIn()) m_Summons.reset();  // else he comes back to it
  });
  Room.AddListener({this, &TesselRooms::OnRoomUpdated}, true);
}

void TesselRooms::OnError(const ErrorResponse& error) {
  if (!Current) Room.TryUpdateValue(nullptr);  // of one that was told of, but never entered
  TesselGroup::OnError(error);
}

// ---- Coming and going

void TesselRooms::Create(const tessel::CreateRoomRequest& request,
                         const Callback<tessel::CreateRoomResponse>& callback) {
  if (Current) return Log::Error("Already in a room, can't create a new one");
  // Counted from before the request until its reply or error, because updates of the new room can
  // arrive before Current is set, and IsOwn lets them in only while this is above zero. Both
  // handlers must count down. It is a number and not a flag since a second creation can start
  // before the first is answered.
  ++m_Creations;
  auto onReply = [=, this](const tessel::CreateRoomResponse& reply) {
    --m_Creations;
    Room.UpdateValue(reply.room);
    callback(reply);
  };
  auto onError = [this](const ErrorResponse& error) {
    --m_Creations;
    OnError(error);
  };
  Client().Rooms->Create(request, {this, onReply}, {this, onError});
}

void TesselRooms::Destroy(const Callback<tessel::DestroyRoomResponse>& callback) {
  if (!Current) return Log::Error("Can't destroy, not in a room");
  Client().Rooms->Destroy(Current->GroupId, callback, ErrorToast());
}

void TesselRooms::Join(const Text& roomId, const GroupCallback& callback, const ErrorCallback& onError) {
  Join(JoinRoomRequest{.id = roomId, .fallbackToAnyGroup = true}, callback, onError);
}

void TesselRooms::Join(const JoinRoomRequest& req, const GroupCallback& callback, const ErrorCallback& onError) {
  SwitchTo(req.id, callback, onError, [=, this](const Text& id, const ErrorCallback& failed) {
    // Captured values are const in this lambda, so the id goes into a copy; the side and the other
    // fields of the caller's request are kept.
    JoinRoomRequest request = req;
    request.id = id;
    Client().Rooms->Join(request, callback, failed);
  });
}

void TesselRooms::RequestLeave(const Text& groupId, const Callback<>& callback) {
  Client().Rooms->Leave(groupId, callback, ToastUnlessGone());
}

void TesselRooms::OnGroupAdded(const Shared<Group>& group) {
  Log::Info("OnGroupAdded " + group->GroupId);
  // The base class goes first: FetchRoomOf gives up unless the group is already Current.
  TesselGroup::OnGroupAdded(group);
  FetchRoomOf(group);
}

void TesselRooms::FetchRoomOf(const Shared<Group>& group) {
  // This also ends the repetition below: once he has left or changed the room, a waiting retry
  // finds another Current and stops.
  if (Current != group) return;
  auto onError = [=, this](const ErrorResponse& error) {
    m_Manager->Error->Unasked()(error);
    // A lost or passing failure is tried again after a pause, when signed in; other errors end the
    // attempt. Success needs no callback here, as OnRoomResponse follows Fetch.
    if (tessel::IsLostOrRefusedForNow(error))
      Errands::WhenSignedIn({this, [=, this] { FetchRoomOf(group); }}, Errands::kPause);
  };
  Client().Rooms->Fetch.Execute({.id = group->GroupId}, {}, {this, onError});
}

void TesselRooms::OnGroupRemoved(const Shared<Group>& group) {
  Log::Info("OnGroupRemoved " + group->GroupId);
  // Noted before the base class deals with the removal, while Current can still be compared. IsOwn
  // needs the id to turn away late updates of this room.
  if (Current == group) m_LeftId = group->GroupId;
  TesselGroup::OnGroupRemoved(group);
}

void TesselRooms::Forget() {
  Room.UpdateValue(nullptr);
  TesselGroup::Forget();
}

// ---- The room's model

// Late word of a room that was left must not bring it back: the game would follow it into its match.
bool TesselRooms::IsOwn(const Shared<RoomModel>& room) const {
  if (!room) return false;
  // Inside a room, its id alone decides.
  if (Current) return room->id == Current->GroupId;
  // Outside, a room counts if he is joining it, or if one is being created and this is not the one
  // he left last. Having left A and while creating, he ignores an update of A but takes one of B.
  return Client().Groups->JoiningRequests.Contains(room->id) || (m_Creations > 0 && room->id != m_LeftId);
}

void TesselRooms::OnRoomResponse(const tessel::RoomResponseBase& reply) {
  if (IsOwn(reply.room)) Room.TryUpdateValue(reply.room);
}

void TesselRooms::OnRoomUpdatedMessage(int, const tessel::RoomUpdatedMessage& message) {
  if (IsOwn(message.room)) Room.UpdateValue(message.room);
}

void TesselRooms::OnRoomUpdated(const Shared<RoomModel>& room) {
  // A cleared model and one without an id are no reason to leave. Otherwise a player without a
  // spot leaves by the model's id, which works even if Current is not set yet.
  if (!room || room->id.IsEmpty() || RoomExtensions::TryGetSpot(room->groups, LocalPlayerInfo::PlayerID())) return;
  Log::Error("Room member is not found, leaving...");
  Client().Rooms->Leave(room->id, {}, m_Manager->Error->Unasked());
}

void TesselRooms::Update(const tessel::UpdateRoomSettings& settings,
                         const Callback<tessel::UpdateRoomResponse>& callback, const ErrorCallback& onError) {
  if (!Current) return Log::Error("Not in a room, can't update");
  auto onReply = [=, this](const tessel::UpdateRoomResponse& reply) {
    // The model is brought up to date before the caller's callback, so the callback can already
    // read the new settings from Room.
    OnRoomResponse(reply);
    callback(reply);
  };
  Client().Rooms->Update.Execute(
      {.id = Current->GroupId, .settings = Shared<tessel::UpdateRoomSettings>::Make(settings)}, {this, onReply},
      onError);
}

// ---- Between players

std::optional<uint8_t> TesselRooms::OwnSideWithSeat() const {
  if (!Room.Value) return {};
  RoomSpot spot = RoomExtensions::TryGetSpot(Room.Value->groups, LocalPlayerInfo::PlayerID());
  if (!spot) return {};
  // The first seat on his own side that is taken by a member entry and is mutable is enough. With
  // the player in group 1 this gives 1; without a model, a spot or such a seat the result is
  // empty, and the invitation names no side.
  for (const Shared<RoomMember>& seat : Room.Value->groups[spot.groupIdx]->members)
    if (seat && RoomExtensions::IsMutable(*seat)) return uint8_t(spot.groupIdx);
  return {};
}

void TesselRooms::SendInvite(const Text& userId, bool force) { SendInvite(userId, OwnSideWithSeat(), force); }

void TesselRooms::SendInvite(const Text& userId, std::optional<uint8_t> groupIdx, bool force) {
  if (HasMember(userId)) return Log::Error("User is already a room member");
  if (Current) Invite(userId, {.roomId = Current->GroupId, .groupIdx = groupIdx, .force = force});
}

void TesselRooms::OnInviteReceived(const Info& info, const RoomInviteMessage& invite) {
  RoomInviteMessage believed = invite;
  const Shared<Group>& team = m_Manager->Teams->Current;
  // The sender's claim to force is checked here. A leader who enters a room leaves the team right
  // after inviting, so his invitation may arrive when somebody else already leads; hence the look
  // at recent leaders, too.
  believed.force = invite.force && m_Manager->Teams->WasLeaderJustNow(info.userId);
  // The first one counts: whoever leads the team next, and has followed him, invites the rest again.
  bool isKnown = m_Summons && m_Summons->roomId == believed.roomId;
  // Stored with the team's id, so that FollowLeader can tell whether he is still in the same team.
  if (believed.force && team && !isKnown) m_Summons = {info.userId, team->GroupId, believed.roomId, believed.groupIdx};
  TesselGroup::OnInviteReceived(info, believed);
}

void TesselRooms::RespondToInvite(const Text& userId, const RoomInviteMessage& invite, bool accepted) {
  if (!accepted) return Refuse(userId);
  // Another one of the room has invited him, too.
  if (Client().Groups->JoiningRequests.Contains(invite.roomId)) return;
  Join(JoinRoomRequest{.id = invite.roomId, .groupIdx = invite.groupIdx, .fallbackToAnyGroup = true});
}

void TesselRooms::FollowLeader() {
  const Shared<Group>& team = m_Manager->Teams->Current;
  // Leaving here keeps the summons, so a later call can still follow it once the leader's match is
  // over.
  if (!m_Summons || !team || IsPlaying(*m_Manager->Friends, m_Summons->leaderId)) return;
  // From here on the summons is used up: the checks below drop it for good, and a second call
  // cannot start a second join.
  Summons summons = *std::exchange(m_Summons, {});
  if (summons.teamId != team->GroupId || m_Manager->Friends->MyStatus->doNotDisturb) return;
  const bool isThere = Current && Current->GroupId == summons.roomId;
  if (isThere || Client().Groups->JoiningRequests.Contains(summons.roomId)) return;  // by another leader's call
  JoinRoomRequest request{.id = summons.roomId, .groupIdx = summons.groupIdx, .fallbackToAnyGroup = true};
  auto onError = [=, this](const ErrorResponse& error) {
    // An unanswered or temporarily refused join is repeated; any other error is final and goes to
    // the toast.
    const bool isLost = error.code == int(tessel::ErrorCode::RequestTimeout);
    if (!isLost && !tessel::IsRefusedForNow(error)) return ToastUnlessGone()(error);
    m_Manager->Error->Unasked()(error);
    // A newer summons that came in the meantime is not overwritten.
    if (!m_Summons) m_Summons = summons;
    Errands::WhenSignedIn({this, &TesselRooms::RepeatSummons}, Errands::kPause);
  };
  m_Manager->Search->CancelAlone({this, [=, this] { Client().Rooms->Join(request, {}, {this, onError}); }});
}

void TesselRooms::RepeatSummons() {
  // Raised directly on OnInvite, past OnInviteReceived: the force was checked when the summons was
  // stored. Listeners treat it like a fresh invitation. If the summons was dropped during the
  // pause, as on leaving the team, nothing is raised.
  if (m_Summons) OnInvite.RaiseGuarded({.userId = m_Summons->leaderId}, {.roomId = m_Summons->roomId, .force = true});
}

void TesselRooms::AskToSwapSpots(const Text& memberId) {
  if (!Room.Value || !RoomExtensions::TryGetSpot(Room.Value->groups, memberId))
    return Log::Error("Room member is not found " + memberId);
  Client().DirectMessages->Send(memberId, RoomAskSwapSpotsMessage(), tessel::DirectMessageOptions::DoNotStore, {},
                                ErrorToast());
}

// ---- The match

List<Shared<RoomPingValue>> TesselRooms::AveragePings() const {
  std::vector<const Status*> records{MyStatus.Get()};
  // Statuses may hold the player's own record as well; skipping it by pointer keeps him from being
  // counted twice.
  for (const auto& [member, status] : Statuses)
    if (status && status != MyStatus) records.push_back(status.Get());

  auto pings = List<Shared<RoomPingValue>>::Empty();
  for (const auto& [key, own] : MyStatus->pingValues) {
    // A region that one of them has not measured is left out, as its average would not speak for
    // all. After this check the lookups below find the key in each record.
    if (!std::ranges::all_of(records, [&](const Status* record) { return record->pingValues.Contains(key); })) continue;
    int64_t sum = 0;
    for (const Status* record : records) sum += record->pingValues[key];
    // The division drops the fraction: 40 and 61 give 101 / 2 = 50. A key "eu-ping" becomes the
    // region "eu".
    pings.Add(Shared<RoomPingValue>::Make(
        RoomPingValue{.region = Tools::RemovePostfix(key, "-ping"), .ping = int(sum / std::ssize(records))}));
  }
  std::sort(pings.begin(), pings.end(), [](const auto& a, const auto& b) { return a->ping < b->ping; });
  return pings;
}

void TesselRooms::AssignMatch(const ErrorCallback& onError) {
  if (!Current) return Log::Error("Can't assign match, not in a room");
  if (!IsLeader()) return Log::Error("Can't assign match, not the leader");
  // The answer reaches Room through OnRoomResponse, so no callback is passed.
  Client().Rooms->AssignMatch.Execute({.id = Current->GroupId, .pingValues = AveragePings()}, {}, onError);
}

}  // namespace game
