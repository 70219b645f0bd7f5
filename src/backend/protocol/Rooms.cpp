/*
 * Registers the room requests, answers and their data under "Tessel.Shared.Queries", and lays a
 * set of changed settings over a room.
 */
#include "backend/protocol/Rooms.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", UpdateRoomSettings, RoomPingValue, RoomResponseBase, CreateRoomRequest,
                  CreateRoomResponse, JoinRoomRequest, JoinRoomResponse, UpdateRoomRequest, UpdateRoomResponse,
                  DestroyRoomRequest, DestroyRoomResponse, FetchRoomRequest, FetchRoomResponse, FetchRoomsRequest,
                  FetchRoomsResponse, TakeRoomSpotRequest, TakeRoomSpotResponse, ModifyRoomGroupsRequest,
                  ModifyRoomGroupsResponse, ModifyRoomMemberRequest, ModifyRoomMemberResponse, AssignRoomMatchRequest,
                  AssignRoomMatchResponse, LeaveRoomRequest, RoomUpdatedMessage)

void UpdateRoomSettings::Apply(RoomModel& room) const {
  // A Text can be absent by itself, so these two need no optional. Since absent means unchanged,
  // no request can take a mode away again.
  if (!mode.IsAbsent()) room.mode = mode;
  if (!scene.IsAbsent()) room.scene = scene;
  // Without a value the room's own is written back: settings with only a privacy leave voice chat,
  // state and level as they were.
  room.privacy = privacy.value_or(room.privacy);
  room.voiceChat = voiceChat.value_or(room.voiceChat);
  room.state = state.value_or(room.state);
  room.heroMaxLvl = heroMaxLvl.value_or(room.heroMaxLvl);
}

}  // namespace game::tessel
