#include "backend/local/LocalBackend.h"
#include "backend/protocol/GameServer.h"

namespace game::tessel {

// The backend starts no match servers, so whoever says he is one is not believed.
void AnswerMatchServers(LocalBackend& backend) {
  for (const ClassInfo* type :
       {&ClassOf<GameServerLogInRequest>(), &ClassOf<GameServerGetTitleDataRequest>(),
        &ClassOf<GameServerUpdateStateRequest>(), &ClassOf<GameServerUnassignTicketRequest>(),
        &ClassOf<GameServerDestroyTicketsRequest>(), &ClassOf<GameServerGetPlayerGameplayDataRequest>(),
        &ClassOf<GameServerUnassignRoomMatchRequest>()})
    backend.OnAnybody(*type, [](int, const AnyMessage&) {
      return AnyAnswer(ToResponse(ErrorCode::Unauthorized, "It is no match server of this backend."));
    });
}

}  // namespace game::tessel
