/*
 * Gives access to the backend's rooms in two ways. Requests that go out as they are, such as
 * fetching or updating, are CloudRequest members. Create, Join, Leave and Destroy are methods,
 * because they also have to add or remove the room in Manager.Groups.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Rooms.h"

namespace game::tessel {

// Rooms. Those that the player is in are among his groups, too.
class UserRooms : public Module<TesselClient> {
 public:
  using Module::Module;

  static constexpr std::string_view ROOM_PREFIX = "R:";  // of their ids

  CloudRequest<UpdateRoomRequest> Update{Manager};
  CloudRequest<FetchRoomRequest> Fetch{Manager};
  CloudRequest<FetchRoomsRequest> FetchMany{Manager};
  CloudRequest<TakeRoomSpotRequest> TakeSpot{Manager};
  CloudRequest<ModifyRoomGroupsRequest> ModifyGroups{Manager};
  CloudRequest<ModifyRoomMemberRequest> ModifyMember{Manager};
  // Twice the usual time to answer, worked out once when the module is constructed.
  CloudRequest<AssignRoomMatchRequest> AssignMatch{Manager, 2 * Manager.RequestTimeout};

  void Create(CreateRoomRequest request, Callback<CreateRoomResponse> callback = {},
              Callback<ErrorResponse> errorCallback = {});
  void Join(JoinRoomRequest request, Callback<Shared<Group>> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void Leave(Text roomId, Callback<> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void Destroy(Text roomId, Callback<DestroyRoomResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});
};

}  // namespace game::tessel
