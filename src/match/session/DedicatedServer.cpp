#include "match/session/DedicatedServer.h"

#include "engine/world/Object.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Prefabs.h"
#include "match/session/GameServerConnector.h"

namespace game {

void StartDedicatedServer() {
  Clone(Prefabs::Need<Object>("Prefabs/Network/Server"));
  GameServerConnector& connector = *GameServerConnector::Inst();
  const WorldSettings& settings = *WorldSettings::Current;
  connector.localGamePreferedSceneIds = {settings.ArgumentAfter("-scene")};
  connector.StartServer(settings.HasArgument("-mode") ? settings.ArgumentAfter("-mode") : "brawl");
}

}  // namespace game
