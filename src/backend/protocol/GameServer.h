/*
 * Carries the talk between a match server and the backend: a signed log-in, title data, the
 * server's state, and the release of tickets and rooms once assigned. Every request names its
 * Reply, either OkResponse or a struct defined right after it. Models and shared records are only
 * declared here, and the source file includes their headers before it registers the classes.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

// What match servers ask.
namespace game {

// These three live in game, outside tessel, and the answers below hold them through Shared.
struct RoomModel;
struct UserDataModel;
struct UserInventoryModel;

namespace tessel {

struct TitleCombinedDataMessage;

struct GameServerLogInRequest : Request {
  DESCRIBED(GameServerLogInRequest, Request)
  using Reply = struct GameServerLogInResponse;
  // Travels in the clear beside its hash, because Verify has to repeat the signing from it.
  KEY(1, utc, int64_t) = 0;
  KEY(2, hash, Text);  // signs the time
  // Both flags ask for data along with the log-in, in combinedData; GameServerGetTitleDataRequest
  // asks for the same type of data later on.
  KEY(3, getTitleData, bool) = false;
  KEY(4, getCatalog, bool) = false;

  static GameServerLogInRequest Create(const Text& secret, const Text& alphabet);
  static bool Verify(const GameServerLogInRequest& request, const Text& secret, const Text& alphabet);
};
struct GameServerLogInResponse : Response {
  DESCRIBED(GameServerLogInResponse, Response)
  KEY(1, combinedData, Shared<TitleCombinedDataMessage>);
};

struct GameServerGetTitleDataRequest : Request {
  DESCRIBED(GameServerGetTitleDataRequest, Request)
  using Reply = struct GameServerGetTitleDataResponse;
  KEY(1, titleData, bool) = false;
  KEY(2, catalog, bool) = false;
};
struct GameServerGetTitleDataResponse : Response {
  DESCRIBED(GameServerGetTitleDataResponse, Response)
  KEY(1, combinedData, Shared<TitleCombinedDataMessage>);
};

enum class AllocationState { Scheduled, Ready, Allocated, Shutdown };
// Repeats the enumerators by hand, so a new state has to be added in both places.
ENUM_NAMES(AllocationState, Scheduled, Ready, Allocated, Shutdown)

struct GameServerState {
  // No base is given: this is a record inside a request, not a message, so it has no QueryId and
  // may use key 0 itself.
  DESCRIBED(GameServerState)
  KEY(0, allocationState, AllocationState) = AllocationState::Scheduled;
};
struct GameServerUpdateStateRequest : Request {
  DESCRIBED(GameServerUpdateStateRequest, Request)
  using Reply = OkResponse;
  // Null by default, so a sender must create the state; its own default, Scheduled, applies only
  // once it exists.
  KEY(1, state, Shared<GameServerState>);
};

struct GameServerUnassignTicketRequest : Request {
  DESCRIBED(GameServerUnassignTicketRequest, Request)
  using Reply = OkResponse;
  KEY(1, ticketId, Text);
  // Names users within the ticket, whereas GameServerDestroyTicketsRequest takes whole tickets by
  // id.
  KEY(2, userIds, List<Text>);
};
struct GameServerDestroyTicketsRequest : Request {
  DESCRIBED(GameServerDestroyTicketsRequest, Request)
  using Reply = OkResponse;
  KEY(1, ticketIds, List<Text>);
};

struct GameServerGetPlayerGameplayDataRequest : Request {
  DESCRIBED(GameServerGetPlayerGameplayDataRequest, Request)
  using Reply = struct GameServerGetPlayerGameplayDataResponse;
  KEY(1, userId, Text);
};
struct GameServerGetPlayerGameplayDataResponse : Response {
  DESCRIBED(GameServerGetPlayerGameplayDataResponse, Response)
  KEY(1, userId, Text);
  // Both models start out null, so a reader should test each one separately.
  KEY(2, userData, Shared<UserDataModel>);
  KEY(3, inventory, Shared<UserInventoryModel>);
};

struct GameServerUnassignRoomMatchRequest : Request {
  DESCRIBED(GameServerUnassignRoomMatchRequest, Request)
  using Reply = struct GameServerUnassignRoomMatchResponse;
  KEY(1, roomId, Text);
};
struct GameServerUnassignRoomMatchResponse : Response {
  DESCRIBED(GameServerUnassignRoomMatchResponse, Response)
  KEY(1, room, Shared<RoomModel>);
};

}  // namespace tessel
}  // namespace game
