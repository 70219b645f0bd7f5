/*
 * Declares the questions a game asks about rooms and the answers to them. A request names its
 * answer's class as Reply, and nearly all answers derive from RoomResponseBase, so they bring the
 * room along. Creating, updating and regrouping share UpdateRoomSettings, whose Apply writes only
 * what is present into a RoomModel. RoomUpdatedMessage stands apart: it answers nothing and brings
 * the room unasked.
 */
#pragma once

#include "backend/protocol/Groups.h"
#include "models/RoomModel.h"

// A room is a lobby for a match of its own, and a group with the same id, "R:...".
namespace game::tessel {

struct UpdateRoomSettings {  // what is absent stays as it is
  DESCRIBED(UpdateRoomSettings)
  KEY(2, mode, Text);
  KEY(3, scene, Text);
  // Optional, since every value of the enum is a real choice and none could stand for "leave it".
  KEY(4, privacy, std::optional<RoomPrivacy>);
  KEY(5, voiceChat, std::optional<VoiceChatOption>);
  KEY(6, state, std::optional<RoomState>);
  KEY(7, heroMaxLvl, std::optional<int8_t>);

  void Apply(RoomModel& room) const;
};

struct RoomPingValue {  // the way to a region, in milliseconds
  DESCRIBED(RoomPingValue)
  KEY(1, region, Text);
  KEY(2, ping, int) = 0;
};

// The room has number 1, so what a derived answer adds goes on from 2, as the group does when
// creating and joining.
struct RoomResponseBase : Response {
  DESCRIBED(RoomResponseBase, Response)
  KEY(1, room, Shared<RoomModel>);
};

// The word struct in Reply also declares the answer's class in this namespace, which is why a
// request can stand before its answer here and below.
struct CreateRoomRequest : Request {
  DESCRIBED(CreateRoomRequest, Request)
  using Reply = struct CreateRoomResponse;
  KEY(1, settings, Shared<UpdateRoomSettings>);
  KEY(2, groups, List<Shared<RoomMemberGroup>>);
};
struct CreateRoomResponse : RoomResponseBase {
  DESCRIBED(CreateRoomResponse, RoomResponseBase)
  KEY(2, group, Shared<GroupInfo>);
};

struct JoinRoomRequest : Request {
  DESCRIBED(JoinRoomRequest, Request)
  using Reply = struct JoinRoomResponse;
  KEY(1, id, Text);
  // Group and place are separate wishes, and each may be absent. Index 0 is a wish too, so it
  // can't mean "anywhere".
  KEY(2, groupIdx, std::optional<uint8_t>);
  KEY(3, memberIdx, std::optional<uint8_t>);
  KEY(4, fallbackToAnyGroup, bool) = false;  // when the wanted one is full
};
struct JoinRoomResponse : RoomResponseBase {
  DESCRIBED(JoinRoomResponse, RoomResponseBase)
  KEY(2, group, Shared<GroupInfo>);

  // The constructor below takes away the implicit default one, so it is asked for again, to make
  // an empty answer that is filled later.
  JoinRoomResponse() = default;
  // Both come by value and are moved in. The base is filled with a designated initializer, which
  // C++ allows only for aggregates: a constructor added to RoomResponseBase would break this one.
  JoinRoomResponse(Shared<RoomModel> room, Shared<GroupInfo> group)
      : RoomResponseBase{.room = std::move(room)}, group(std::move(group)) {}
};

struct UpdateRoomRequest : Request {
  DESCRIBED(UpdateRoomRequest, Request)
  using Reply = struct UpdateRoomResponse;
  KEY(1, id, Text);
  KEY(2, settings, Shared<UpdateRoomSettings>);
};
struct UpdateRoomResponse : RoomResponseBase {
  DESCRIBED(UpdateRoomResponse, RoomResponseBase)
};

struct DestroyRoomRequest : Request {
  DESCRIBED(DestroyRoomRequest, Request)
  using Reply = struct DestroyRoomResponse;
  KEY(1, id, Text);
};
struct DestroyRoomResponse : RoomResponseBase {
  DESCRIBED(DestroyRoomResponse, RoomResponseBase)
};

struct FetchRoomRequest : Request {
  DESCRIBED(FetchRoomRequest, Request)
  using Reply = struct FetchRoomResponse;
  KEY(1, id, Text);
};
struct FetchRoomResponse : RoomResponseBase {
  DESCRIBED(FetchRoomResponse, RoomResponseBase)
};

struct TakeRoomSpotRequest : Request {
  DESCRIBED(TakeRoomSpotRequest, Request)
  using Reply = struct TakeRoomSpotResponse;
  KEY(1, id, Text);
  // Unlike when joining, the group can't be left open: unset, it is group 0. Only the place in it
  // may be absent.
  KEY(2, groupIdx, uint8_t) = 0;
  KEY(3, memberIdx, std::optional<uint8_t>);
  KEY(4, swap, bool) = false;  // with whoever is there
};
struct TakeRoomSpotResponse : RoomResponseBase {
  DESCRIBED(TakeRoomSpotResponse, RoomResponseBase)
};

struct ModifyRoomGroupsRequest : Request {
  DESCRIBED(ModifyRoomGroupsRequest, Request)
  using Reply = struct ModifyRoomGroupsResponse;
  KEY(1, id, Text);
  KEY(2, membersPerGroup, List<int>);
  // The same settings as in an update, so that a new division and, say, a new mode can go in one
  // request.
  KEY(3, settings, Shared<UpdateRoomSettings>);
};
struct ModifyRoomGroupsResponse : RoomResponseBase {
  DESCRIBED(ModifyRoomGroupsResponse, RoomResponseBase)
};

struct ModifyRoomMemberRequest : Request {
  DESCRIBED(ModifyRoomMemberRequest, Request)
  using Reply = struct ModifyRoomMemberResponse;
  KEY(1, id, Text);
  KEY(2, groupIdx, uint8_t) = 0;
  // Both indices default to 0, so a request that sets neither is about place 0 of group 0.
  KEY(3, memberIdx, uint8_t) = 0;
  KEY(4, setMemberId, Text);  // absent: nobody
};
struct ModifyRoomMemberResponse : RoomResponseBase {
  DESCRIBED(ModifyRoomMemberResponse, RoomResponseBase)
};

struct AssignRoomMatchRequest : Request {
  DESCRIBED(AssignRoomMatchRequest, Request)
  using Reply = struct AssignRoomMatchResponse;
  KEY(1, id, Text);
  // The order carries meaning, so the sender has to sort: a region with a ping of 20 stands before
  // one with 45.
  KEY(2, pingValues, List<Shared<RoomPingValue>>);  // the shortest first
};
struct AssignRoomMatchResponse : RoomResponseBase {
  DESCRIBED(AssignRoomMatchResponse, RoomResponseBase)
};

struct FetchRoomsRequest : Request {  // what is absent doesn't matter
  DESCRIBED(FetchRoomsRequest, Request)
  using Reply = struct FetchRoomsResponse;
  // No optional here, because the enum has a None of its own.
  KEY(1, sort, RoomSorting) = RoomSorting::None;
  KEY(2, countries, List<CountryCode>);
  KEY(3, modes, List<Text>);
  KEY(4, scenes, List<Text>);
  KEY(5, voiceChat, std::optional<VoiceChatOption>);
  KEY(6, privacy, std::optional<RoomPrivacy>);
  KEY(7, state, std::optional<RoomState>);
  // Together they cut a page from the result: skip 20 with limit 10 asks for the 21st to the 30th.
  KEY(8, skip, std::optional<int>);
  KEY(9, limit, std::optional<int>);
};
struct FetchRoomsResponse : Response {
  DESCRIBED(FetchRoomsResponse, Response)
  KEY(1, rooms, List<Shared<RoomModel>>);
};

// The only request here without a Reply.
struct LeaveRoomRequest : Request {  // the game sends a LeaveGroupRequest
  DESCRIBED(LeaveRoomRequest, Request)
  KEY(1, id, Text);
};

// Brings the room itself and not what changed in it. Its field starts at 0, as it derives straight
// from Message, while requests and responses here start at 1.
struct RoomUpdatedMessage : Message {  // from the backend, whenever somebody changes it
  DESCRIBED(RoomUpdatedMessage, Message)
  KEY(0, room, Shared<RoomModel>);
};

}  // namespace game::tessel
