/*
 * Opens an arena in a world that draws pictures and, on request, hosts a match there with a local
 * player. The constructor starts the arena; Host must come after it and sets up catalog, player
 * and network before the host starts.
 */
#pragma once

#include "engine/world/Resources.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "online/LocalPlayerInfo.h"
#include "support/PictureWorld.h"

namespace game {

// An arena as the player sees it who hosts a match at home.
struct HomeMatch : PictureWorld {
  HomeMatch(int width, int height, const Text& arena = "Rooftop") : PictureWorld(width, height) { world.Start(arena); }

  void Host() {
    SharedCatalog::Update(ShippedData::Catalog());
    LocalPlayerInfo::SetPlayerID("ann");
    net::NetworkServer::OverrideHeadlessValue(false);
    auto manager = Add<net::NetworkManager>();
    // The settings are assigned before the manager is initialized and started.
    manager->sett = Resources::Load<net::NetworkSettings>("Network/Settings");
    manager->InitializeSingleton();
    manager->StartHost(0);
  }
};

}  // namespace game
