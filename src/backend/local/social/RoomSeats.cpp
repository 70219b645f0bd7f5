#include "backend/local/social/Rooms.h"

namespace game::tessel {
namespace {

using namespace RoomExtensions;

ErrorResponse NoSuchSeat() { return ToResponse(GroupErrorCode::BadRequest, "There is no such seat."); }

bool TrySeat(const Groups& seats, const Text& userId, const JoinRoomRequest& request) {
  bool exists = !request.groupIdx || GetMember(seats, *request.groupIdx, request.memberIdx.value_or(0));
  if (exists && TrySetSpot(seats, userId, request.groupIdx, request.memberIdx)) return true;
  return request.fallbackToAnyGroup && TrySetSpot(seats, userId);
}

// A member may join again, and keeps his seat.
Answer<JoinRoomRequest> Join(LocalBackend& backend, LocalSession& session, const JoinRoomRequest& request) {
  LocalGroups& groups = *backend.groups;
  LocalGroup* group = groups.FindRoom(request.id);
  if (!group) return NoSuchGroup();
  if (!group->members.Contains(session.userId)) group = &groups.MeetingPlace(session.userId, *group);
  bool isNew = !group->members.Contains(session.userId);
  if (isNew) {
    if (LocalGroups::IsBarred(*group, session.userId)) return IsBarred();
    if (groups.HasTooMany(session.userId)) return TooManyGroups();
    if (!groups.MayChange(*group, session.userId)) return TooFast();
    if (!TrySeat(group->room->groups, session.userId, request)) return NoPlace();
  }
  groups.Join(*group, session);
  if (isNew) groups.TellOfRoom(*group);
  return JoinRoomResponse(groups.RoomFor(session, *group), Shared<GroupInfo>::Make(group->Info()));
}

// Whoever names only a side gets a free seat there; if he wants to swap, rather that of a bot.
Shared<RoomMember> SeatOnSide(const RoomMemberGroup& side, bool swaps) {
  auto free = side.members.Find([](const Shared<RoomMember>& seat) { return IsEmpty(*seat); });
  auto bot = side.members.Find([](const Shared<RoomMember>& seat) { return IsMutable(*seat) && !IsEmpty(*seat); });
  auto seat = (swaps && bot) || !free ? bot : free;
  return seat ? *seat : nullptr;
}

// Another player's seat is taken only in exchange, and when he has asked for it. A match that is being prepared has
// everybody where he was, so he sees that he stays there.
Answer<TakeRoomSpotRequest> Move(const GroupCall& call, const TakeRoomSpotRequest& request) {
  if (call.group.room->state == RoomState::Allocating) return TakeRoomSpotResponse{{.room = call.group.room}};
  const Groups& seats = call.group.room->groups;
  Shared<RoomMember> own = GetMember(seats, call.session.userId);
  Shared<RoomMember> wanted = GetMember(seats, request.groupIdx, request.memberIdx.value_or(0));
  if (!wanted) return NoSuchSeat();
  if (!request.memberIdx) wanted = SeatOnSide(*seats[request.groupIdx], request.swap);
  auto isOffered = [&] {
    return request.swap && IsUser(*wanted) && call.groups.TakeSwapQuestion(wanted->id, call.session.userId);
  };
  if (!wanted || !(wanted == own || IsMutable(*wanted) || isOffered())) return NoPlace();
  own->Set(request.swap ? wanted->id : Text());
  wanted->Set(call.session.userId);
  return Changed<TakeRoomSpotResponse>(call);
}

// Puts a bot on a seat, or nobody. A player who sat there is kicked.
Answer<ModifyRoomMemberRequest> SetSeat(const GroupCall& call, const ModifyRoomMemberRequest& request) {
  const Groups& seats = call.group.room->groups;
  const Text& id = request.setMemberId;
  Shared<RoomMember> seat = GetMember(seats, request.groupIdx, request.memberIdx);
  if (!seat) return NoSuchSeat();
  if (!IsPlaceholder(id) || (!id.IsEmpty() && TryGetSpot(seats, id)) || seat->id == call.session.userId)
    return NoSuchRoomPlan();
  if (IsUser(*seat)) call.groups.Leave(call.group, seat->id, call.session.userId);
  seat->Set(id);
  return Changed<ModifyRoomMemberResponse>(call);
}

// Everybody keeps his seat if it stays. Players who lose theirs get another one, if need be a bot's.
Answer<ModifyRoomGroupsRequest> Rearrange(const GroupCall& call, const ModifyRoomGroupsRequest& request) {
  RoomModel& room = *call.group.room;
  Groups seats = EmptySeats(request.membersPerGroup);
  if (seats.IsAbsent() || !AreRoomSettings(request.settings)) return NoSuchRoomPlan();
  for (int side = 0; side < seats.Count(); ++side)
    for (int place = 0; place < seats[side]->members.Count(); ++place)
      if (Shared<RoomMember> old = GetMember(room.groups, side, place)) old->CopyTo(*seats[side]->members[place]);
  for (auto& [id, status] : call.group.members)
    if (!TrySetSpot(seats, id)) return NoPlace();
  room.groups = seats;
  call.group.settings.maxMembers = GetMaxMembers(seats);
  ApplyRoomSettings(request.settings, room);
  return Changed<ModifyRoomGroupsResponse>(call);
}

}  // namespace

bool IsPlaceholder(const Text& id) { return id.Size() <= limits::kName && !IsUser({.id = id}); }

Groups EmptySeats(const List<int>& sizes) {
  Groups seats;
  int left = LocalGroups::kLargestGroup;
  for (int size : sizes) {
    if (size < 1 || size > left) return {};
    left -= size;
    seats.Add(Shared<RoomMemberGroup>::Make(size));
  }
  return seats;
}

void AnswerRoomSeats(LocalBackend& backend) {
  backend.On(&Join);
  OnMember(backend, Access::MemberChanges, &Move);
  OnMember(backend, Access::LeaderChanges, &SetSeat);
  OnMember(backend, Access::LeaderChanges, &Rearrange);
}

}  // namespace game::tessel
