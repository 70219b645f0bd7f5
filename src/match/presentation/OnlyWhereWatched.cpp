/*
 * Destroys its whole object on creation when the process runs as a headless server.
 */
#include "match/presentation/OnlyWhereWatched.h"

#include "engine/world/Object.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(OnlyWhereWatched);

void OnlyWhereWatched::OnCreate() {
  if (net::NetworkServer::IsHeadless()) DestroyNow(GetObject());
}

}  // namespace game
