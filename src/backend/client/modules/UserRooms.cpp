/*
 * Sends the room requests that also change which groups the player is in, and keeps Manager.Groups
 * in step with the answers. Groups is updated before the caller's callback runs, so the callback
 * already finds the new state there. Errors pass through Groups, too, before the caller hears of
 * them.
 */
#include "backend/client/modules/UserRooms.h"

namespace game::tessel {

void UserRooms::Create(CreateRoomRequest request, Callback<CreateRoomResponse> callback,
                       Callback<ErrorResponse> errorCallback) {
  Manager.Request(std::move(request),
                  {this,
                   [=, this](const CreateRoomResponse& response) {
                     Manager.Groups->Add(response.group->ToResponse());
                     callback(response);
                   }},
                  Manager.Groups->OnError(CloudRequestEvents::After(errorCallback)));
}

void UserRooms::Join(JoinRoomRequest request, Callback<Shared<Group>> callback, Callback<ErrorResponse> errorCallback) {
  // The id is copied before the request is moved from, and noted as joining before the request
  // goes out, because the backend may tell of the join before it answers. An error takes the note
  // back.
  Text id = request.id;
  Manager.Groups->JoiningRequests.Add(id);
  Manager.Request(std::move(request),
                  {this,
                   [=, this](const JoinRoomResponse& response) {
                     callback(Manager.Groups->AddJoined(id, response.group->ToResponse()));
                   }},
                  Manager.Groups->OnError(CloudRequestEvents::After(errorCallback),
                                          [=, this](GroupErrorCode) { Manager.Groups->JoiningRequests.Remove(id); }));
}

void UserRooms::Leave(Text roomId, Callback<> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Groups->Leave(std::move(roomId), std::move(callback), CloudRequestEvents::After(errorCallback));
}

void UserRooms::Destroy(Text roomId, Callback<DestroyRoomResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(
      DestroyRoomRequest{.id = roomId},
      {this,
       [=, this](const DestroyRoomResponse& response) {
         // The result is ignored: the callback runs whether or not the group was still there.
         Manager.Groups->TryRemove(roomId);
         callback(response);
       }},
      Manager.Groups->OnError(CloudRequestEvents::After(errorCallback), roomId, GroupErrorCode::DoesNotExist));
}

}  // namespace game::tessel
