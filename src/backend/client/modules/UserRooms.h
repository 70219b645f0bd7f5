#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Rooms.h"

namespace game::tessel {

// Rooms. Those that the player is in are among his groups, too.
class UserRooms : public Module<TesselClient> {
 public:
  explicit UserRooms(TesselClient& manager);

  static constexpr std::string_view ROOM_PREFIX = "R:";  // of their ids

  CloudRequest<UpdateRoomRequest> Update;
  CloudRequest<FetchRoomRequest> Fetch;
  CloudRequest<FetchRoomsRequest> FetchMany;
  CloudRequest<TakeRoomSpotRequest> TakeSpot;
  CloudRequest<ModifyRoomGroupsRequest> ModifyGroups;
  CloudRequest<ModifyRoomMemberRequest> ModifyMember;
  CloudRequest<AssignRoomMatchRequest> AssignMatch;  // waits twice as long

  void Create(CreateRoomRequest request, Callback<CreateRoomResponse> callback = {},
              Callback<ErrorResponse> errorCallback = {});
  void Join(JoinRoomRequest request, Callback<Shared<Group>> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void Leave(Text roomId, Callback<> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void Destroy(Text roomId, Callback<DestroyRoomResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});
};

}  // namespace game::tessel
