#include <LinearMath/btQuickprof.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "Bench.h"
#include "app/Thumbs.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"
#include "match/net/session/GameNetworkManager.h"
#include "match/rules/ModeManagerBase.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"

using namespace game;

namespace {

constexpr int kClients = 5, kFrames = 1000;
constexpr uint16_t kPort = 17'453;

using Real = std::chrono::steady_clock;

// What Bullet's steps take, by the zones that it tells of.
int s_Depth = 0;
Real::time_point s_Entered;
Real::duration s_Steps{};
void Enter(const char* zone) {
  if (s_Depth > 0 || std::strcmp(zone, "internalSingleStepSimulation") == 0) ++s_Depth;
  if (s_Depth == 1) s_Entered = Real::now();
}
void Leave() {
  if (s_Depth > 0 && --s_Depth == 0) s_Steps += Real::now() - s_Entered;
}

struct Player {
  explicit Player(const WorldSettings& settings) : world(settings) {}
  World world;
  Thumbs thumbs;
};

}  // namespace

// A dedicated host with five players and a bot who fight.
BENCH(match) {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1;
  World host(settings);
  host.Start("Rooftop");
  SharedCatalog::Update(ShippedData::Catalog());
  Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"))->StartServer(kPort);

  std::vector<std::unique_ptr<Player>> players;
  for (int i = 0; i < kClients; ++i) {
    Player& player = *players.emplace_back(std::make_unique<Player>(settings));
    player.world.Start("Empty");
    net::NetworkServer::OverrideHeadlessValue(false);
    LocalPlayerInfo::SetPlayerID("player " + std::to_string(i));
    Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"))->StartClient("127.0.0.1", kPort);
  }
  World::Use use(host);
  auto play = [&] {
    for (auto& player : players) {
      World::Use use(player->world);
      player->thumbs.Play();
      player->world.Frame();
    }
    s_Steps = {};
    auto start = Real::now();
    host.Frame();
    return std::chrono::duration<double>(Real::now() - start) / s_Steps;
  };
  auto isActive = [] {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  };
  btSetCustomEnterProfileZoneFunc(Enter);
  btSetCustomLeaveProfileZoneFunc(Leave);
  for (int i = 0; i < 3000 && !isActive(); ++i) play();
  for (int i = 0; i < 500; ++i) play();  // the intros
  std::vector<double> ratios;
  while (ratios.size() < kFrames && isActive()) {
    double ratio = play();
    if (Hero::Spawned->Count() == kClients + 1) ratios.push_back(ratio);  // nobody is out just now
  }
  bench::Count("frames in which they don't all fight", 0, kFrames - double(ratios.size()));
  std::nth_element(ratios.begin(), ratios.begin() + kFrames / 2, ratios.end());
  bench::Count("the host's whole frame, to Bullet's step in it", 2, ratios[kFrames / 2]);
}
