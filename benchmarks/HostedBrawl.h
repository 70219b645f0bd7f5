#pragma once

#include "devtools/selfplay/Thumbs.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"
#include "match/net/session/GameNetworkManager.h"
#include "match/rules/ModeManagerBase.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"

namespace game {

// A dedicated host with five players and a bot who fight, on real sockets.
class HostedBrawl {
 public:
  static constexpr int kClients = 5;

  explicit HostedBrawl(uint16_t port) {
    host.Start("Rooftop");
    SharedCatalog::Update(ShippedData::Catalog());
    NewManager()->StartServer(port);
    for (int i = 0; i < kClients; ++i) {
      m_Players.emplace_back(std::make_unique<Player>())->world.Start("Empty");
      net::NetworkServer::OverrideHeadlessValue(false);
      LocalPlayerInfo::SetPlayerID("player " + std::to_string(i));
      NewManager()->StartClient("127.0.0.1", port);
    }
    World::Use use(host);
    for (int i = 0; i < 3000 && !IsActive(); ++i) PlayClients(), host.Frame();
    for (int i = 0; i < 500; ++i) PlayClients(), host.Frame();  // the intros
  }

  static WorldSettings Settings() {
    WorldSettings settings;
    settings.driven = true;
    settings.seed = 1;
    return settings;
  }
  static bool IsActive() {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }

  void PlayClients() {  // one frame
    for (auto& player : m_Players) {
      World::Use use(player->world);
      player->thumbs.Play();
      player->world.Frame();
    }
  }

  World host{Settings()};

 private:
  struct Player {
    World world{Settings()};
    Thumbs thumbs;
  };
  static GameNetworkManager* NewManager() {
    return Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"));
  }

  std::vector<std::unique_ptr<Player>> m_Players;
};

}  // namespace game
