/*
 * Registers what match servers send and receive, and makes and checks their signed log-in. Create
 * signs the current time as decimal text; Verify signs the request's own utc again and compares
 * the results.
 */
#include "backend/protocol/GameServer.h"

#include "backend/protocol/Hashing.h"
#include "backend/protocol/PushMessages.h"
#include "foundation/time/Time.h"
#include "models/InventoryItem.h"
#include "models/RoomModel.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", GameServerLogInRequest, GameServerLogInResponse,
                  GameServerGetTitleDataRequest, GameServerGetTitleDataResponse, GameServerState,
                  GameServerUpdateStateRequest, GameServerUnassignTicketRequest, GameServerDestroyTicketsRequest,
                  GameServerGetPlayerGameplayDataRequest, GameServerGetPlayerGameplayDataResponse,
                  GameServerUnassignRoomMatchRequest, GameServerUnassignRoomMatchResponse)

GameServerLogInRequest GameServerLogInRequest::Create(const Text& secret, const Text& alphabet) {
  // Read once, so that the time sent is the very one signed; a second reading could differ and
  // fail in Verify.
  int64_t utc = Time::UtcNow();
  // Only the time goes into the hash, so getTitleData and getCatalog can be set afterwards without
  // signing again.
  return {.utc = utc, .hash = Hashing::Sign(ToText(utc), secret, alphabet)};
}

// Needs the same secret and alphabet as Create. An empty alphabet throws from Hash instead of
// giving false.
bool GameServerLogInRequest::Verify(const GameServerLogInRequest& request, const Text& secret, const Text& alphabet) {
  return request.hash == Hashing::Sign(ToText(request.utc), secret, alphabet);
}

}  // namespace game::tessel
