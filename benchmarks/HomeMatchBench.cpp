#include <algorithm>

#include "Bench.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"
#include "match/net/session/GameNetworkManager.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"

using namespace game;

// A brawl against bots, as the player sees it who hosts it: bars, numbers, shadows, particles and all.
BENCH(home_match) {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1;
  World world(settings);
  if (!Window::Open({.width = 1280, .height = 720, .isHidden = true})) return;
  Painter::Current->isBlind = true;
  world.Start("Rooftop");
  SharedCatalog::Update(ShippedData::Catalog());
  LocalPlayerInfo::SetPlayerID("ann");
  net::NetworkServer::OverrideHeadlessValue(false);
  Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"))->StartHost(0);
  world.Run(25);
  Painter::Current->isBlind = false;
  world.Run(0.5);

  std::vector<long> made(200);
  for (long& count : made) {
    long before = bench::Allocations();
    world.Frame();
    count = bench::Allocations() - before;
  }
  // Not in all: now and then somebody comes back, falls or scores.
  std::nth_element(made.begin(), made.begin() + 100, made.end());
  bench::Count("allocations in the usual frame", 0, double(made[100]));
}
