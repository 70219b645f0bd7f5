/*
 * Answers the requests that create, fetch, update, destroy, start and search for rooms.
 * `AnswerRooms` binds the handlers: those bound through `OnMember` get a `GroupCall` with the
 * group and the caller's session, while `Create` and `Search` work on the whole store of groups. A
 * room's model hangs on its `LocalGroup` as a shared pointer, so an answer can carry the same
 * object that later requests change. `Update` and `Start` end in `Changed`, which tells the
 * members before it answers. Settings pass `AreRoomSettings` before `ApplyRoomSettings` writes
 * them into the model.
 */
#include "backend/local/social/Rooms.h"

#include <numbers>

namespace game::tessel {
namespace {

constexpr int kLongestList = 100;
constexpr int kFromOneAddress = 10;  // a school opens more, but nobody needs to see them all first

// Of the seats that a request brings only the sides and their bots count: nobody is seated by somebody else.
RoomExtensions::Groups SeatsLike(const RoomExtensions::Groups& wanted, const Text& leaderId) {
  List<int> sizes;
  // A missing side counts as 0 seats, for which `EmptySeats` refuses the whole plan. It also
  // refuses more than 16 seats in all: sides of 8 and 8 pass, 8 and 9 don't.
  for (const Shared<RoomMemberGroup>& side : wanted) sizes.Add(side ? side->members.Count() : 0);
  RoomExtensions::Groups seats = EmptySeats(sizes);
  for (int side = 0; side < seats.Count(); ++side)
    for (int place = 0; place < sizes[side]; ++place) {
      const Shared<RoomMember>& member = wanted[side]->members[place];
      // Whoever is named twice keeps the first seat, and the second stays empty.
      if (!member || member->id.IsEmpty() || RoomExtensions::TryGetSpot(seats, member->id)) continue;
      // The id of any other player is dropped without an error, so his seat is simply free.
      if (member->id == leaderId || IsPlaceholder(member->id)) seats[side]->members[place]->Set(member->id);
    }
  // The leader must sit somewhere even if the request names no seat for him. If he can't, the plan
  // counts as absent, and `Create` refuses it.
  return RoomExtensions::TrySetSpot(seats, leaderId) ? seats : nullptr;
}

Answer<CreateRoomRequest> Create(LocalBackend& backend, LocalSession& session, const CreateRoomRequest& request) {
  LocalGroups& groups = *backend.groups;
  auto room = Shared<RoomModel>::Make(RoomModel{.id = groups.FreeId(LocalGroup::kRoomPrefix),
                                                .lastModified = {Time::UtcNow()},
                                                .country = backend.users.Look(session.userId)->account->country,
                                                .groups = SeatsLike(request.groups, session.userId)});
  // Every refusal comes before `groups.Create`, so that a refused request leaves no group behind.
  if (room->groups.IsAbsent() || !AreRoomSettings(request.settings)) return NoSuchRoomPlan();
  if (groups.HasTooMany(session.userId)) return TooManyGroups();
  ApplyRoomSettings(request.settings, *room);
  LocalGroup& group = groups.Create(room->id, session, RoomExtensions::GetMaxMembers(room->groups));
  // `LocalGroup::IsOfKind` tells rooms from teams by this pointer alone.
  group.room = room;
  return CreateRoomResponse{{.room = room}, Shared<GroupInfo>::Make(group.Info())};
}

Answer<FetchRoomRequest> Fetch(const GroupCall& call, const FetchRoomRequest&) {
  return FetchRoomResponse{{.room = call.groups.RoomFor(call.session, call.group)}};
}

Answer<UpdateRoomRequest> Update(const GroupCall& call, const UpdateRoomRequest& request) {
  if (!AreRoomSettings(request.settings)) return NoSuchRoomPlan();
  ApplyRoomSettings(request.settings, *call.group.room);
  return Changed<UpdateRoomResponse>(call);
}

Answer<DestroyRoomRequest> Destroy(const GroupCall& call, const DestroyRoomRequest&) {
  // The answer is built first, because the group may be gone after `Destroy`; its shared pointer
  // keeps the model alive until the answer is sent.
  DestroyRoomResponse response{{.room = call.group.room}};
  call.groups.Destroy(call.group);
  return response;
}

Answer<AssignRoomMatchRequest> Start(const GroupCall& call, const AssignRoomMatchRequest&) {
  RoomModel& room = *call.group.room;
  // A second start while a match is being prepared or played ends here, so `StartMatch` is asked
  // once for each time that the room is idle.
  if (room.state != RoomState::Idle) return ToResponse(GroupErrorCode::AlreadyExists, "The room has its match.");
  if (!call.groups.StartMatch) return NoMatchServer();
  call.backend.sessions.TakeInHand(call.session);
  // On a refusal the state stays `Idle`, and the leader can try again.
  if (std::optional<ErrorResponse> refusal = call.groups.StartMatch(call.group)) return *refusal;
  // From here on `Move` in the seat requests leaves everybody where he sits.
  room.state = RoomState::Allocating;
  return Changed<AssignRoomMatchResponse>(call);
}

// ---- Searching

// A private room's id is the key to it.
bool IsFound(const RoomModel& room, const FetchRoomsRequest& request) {
  auto isAmong = [](const auto& wanted, const auto& value) { return wanted.IsEmpty() || wanted.Contains(value); };
  // A filter that is absent takes the room's own value and so matches; an empty list in `isAmong`
  // matches, too. Whoever filters for private rooms finds none, since the room must be public
  // besides.
  auto is = [](const auto& wanted, auto value) { return wanted.value_or(value) == value; };
  return room.privacy == RoomPrivacy::Public && is(request.privacy, room.privacy) && is(request.state, room.state) &&
         is(request.voiceChat, room.voiceChat) && isAmong(request.countries, room.country) &&
         isAmong(request.modes, room.mode) && isAmong(request.scenes, room.scene);
}

// From 0 for the same country to 2 for the other end of the world.
double Remoteness(CountryCode from, CountryCode to) {
  // Equality is tested first, so two unknown countries are 0 apart, while an unknown and a known
  // one are 2 apart and sort last.
  if (from == to) return 0;
  if (from == CountryCode::Unknown || to == CountryCode::Unknown) return 2;
  constexpr double kDegree = std::numbers::pi / 180;
  GeoCoordinates a = ModelExtensions::ToGeoCoordinates(from), b = ModelExtensions::ToGeoCoordinates(to);
  // This is 1 minus the cosine of the angle between the two places as seen from the earth's
  // centre. Two points on the equator 90 degrees of longitude apart give 1 - 0 - 1 * 1 * 0 = 1. It
  // grows with the distance but isn't proportional to it, which is enough for sorting.
  return 1 - std::sin(a.latitude * kDegree) * std::sin(b.latitude * kDegree) -
         std::cos(a.latitude * kDegree) * std::cos(b.latitude * kDegree) *
             std::cos((a.longitude - b.longitude) * kDegree);
}

// The address of its leader; empty for the host's own network. Those whose leader isn't there count as if from one.
Text HomeOf(LocalBackend& backend, const LocalGroup& group) {
  std::optional<int> connection = backend.sessions.ConnectionOf(group.leaderId);
  return connection ? backend.doorman.StrangerAt(*connection) : Text("nowhere");
}

// Whoever opens hundreds of rooms doesn't hide those of others: of each address some come in their turn, and the next
// ones only when all others have had theirs.
Answer<FetchRoomsRequest> Search(LocalBackend& backend, LocalSession& session, const FetchRoomsRequest& request) {
  CountryCode home = backend.users.Look(session.userId)->account->country;
  std::multimap<double, const LocalGroup*> found;
  // Equal keys in a multimap keep the order of insertion. Unless the nearest are wanted, all keys
  // are 0 and the rooms stay in the order of their ids.
  for (auto& [id, group] : backend.groups->all)
    if (group.room && IsFound(*group.room, request))
      found.emplace(request.sort == RoomSorting::Nearest ? Remoteness(home, group.room->country) : 0, &group);
  std::multimap<int, Shared<RoomModel>> inTurn;
  std::map<Text, int> fromOneAddress;
  for (auto& [remoteness, group] : found) {
    const Text address = HomeOf(backend, *group);
    // The whole-number division makes the turn: an address with 25 rooms has ten in turn 0, ten in
    // turn 1 and five in turn 2. Within a turn the order by remoteness remains. Rooms from the
    // host's own network are all in turn 0.
    inTurn.emplace(address.IsEmpty() ? 0 : fromOneAddress[address]++ / kFromOneAddress, group->room);
  }
  FetchRoomsResponse response{.rooms = Fresh};
  int skip = std::max(request.skip.value_or(0), 0), most = std::min(request.limit.value_or(kLongestList), kLongestList);
  // With a skip of 2 the first two rooms see 2 and 1 and are passed over; the third sees 0 and is
  // added.
  for (auto& [turn, room] : inTurn)
    if (skip-- <= 0 && response.rooms.Count() < most) response.rooms.Add(room);
  return response;
}

}  // namespace

bool AreRoomSettings(const Shared<UpdateRoomSettings>& settings) {
  if (!settings) return true;
  // A value that is absent passes. The cast to unsigned turns a negative number into a huge one,
  // so a single comparison refuses both ends.
  auto isUpTo = [](const auto& value, auto last) { return !value || unsigned(*value) <= unsigned(last); };
  return settings->mode.Size() <= limits::kName && settings->scene.Size() <= limits::kName &&
         isUpTo(settings->privacy, RoomPrivacy::Private) && isUpTo(settings->voiceChat, VoiceChatOption::On) &&
         isUpTo(settings->state, RoomState::Idle);  // the other states are the backend's to set
}

void ApplyRoomSettings(const Shared<UpdateRoomSettings>& settings, RoomModel& room) {
  if (settings) settings->Apply(room);
  // A leader who sets the room back to `Idle` thereby lets go of its match, and `Start` works
  // again.
  if (room.state == RoomState::Idle) room.assignedMatch = nullptr;
}

void AnswerRooms(LocalBackend& backend) {
  backend.On(&Create);
  backend.On(&Search);
  OnMember(backend, Access::Member, &Fetch);
  OnMember(backend, Access::LeaderChanges, &Update);
  OnMember(backend, Access::LeaderChanges, &Destroy);
  OnMember(backend, Access::LeaderChanges, &Start);
}

}  // namespace game::tessel
