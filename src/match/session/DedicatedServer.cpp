#include "match/session/DedicatedServer.h"

#include "engine/world/Object.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Prefabs.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"

namespace game {

void StartDedicatedServer() {
  Clone(Prefabs::Need<Object>("Prefabs/Network/Server"));
  const WorldSettings& settings = *WorldSettings::Current;
  GameServerConnector::Inst()->localGamePreferedSceneIds = {settings.ArgumentAfter("-scene")};
  MatchHost::StartServer(settings.HasArgument("-mode") ? settings.ArgumentAfter("-mode") : "brawl");
}

}  // namespace game
