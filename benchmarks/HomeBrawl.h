#pragma once

#include "HiddenWindow.h"
#include "engine/graphics/Painter.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"
#include "match/session/GameNetworkManager.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"

namespace bench {

// A brawl against bots in full play, as the player sees it who hosts it.
inline void StartHomeBrawl(engine::World& world) {
  using namespace game;
  OpenWindow();
  Painter::Current->isBlind = true;
  world.Start("Rooftop");
  SharedCatalog::Update(ShippedData::Catalog());
  LocalPlayerInfo::SetPlayerID("ann");
  net::NetworkServer::OverrideHeadlessValue(false);
  Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"))->StartHost(0);
  world.Run(25);
  Painter::Current->isBlind = false;
  world.Run(0.5);
}

}  // namespace bench
