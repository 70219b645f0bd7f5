/*
 * Starts a server in a fixed order: the prefab is cloned, the match host gets its one preferred
 * arena, and last the mode, brawl unless named.
 */
#include "match/session/DedicatedServer.h"

#include "engine/world/Object.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Prefabs.h"
#include "match/session/MatchHost.h"

namespace game {

void StartDedicatedServer() {
  Clone(Prefabs::Need<Object>("Prefabs/Network/Server"));
  const WorldSettings& settings = *WorldSettings::Current;
  MatchHost::Inst()->preferredArenas = {settings.ArgumentAfter("-scene")};
  MatchHost::Inst()->StartServer(settings.HasArgument("-mode") ? settings.ArgumentAfter("-mode") : "brawl");
}

}  // namespace game
