#pragma once

#include "devtools/selfplay/Thumbs.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/players/PlayerData.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/session/GameNetworkManager.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/GameModeSettings.h"

namespace game {

// A dedicated host with players and bots who fight, on real sockets. Neither clock nor score ends their match.
class HostedMatch {
 public:
  struct Cast {
    Text mode = "brawl", arena = "Rooftop";
    std::vector<Text> players = std::vector<Text>(5, "h_panda"), bots = {"h_panda"};  // their heroes
  };

  HostedMatch(uint16_t port, const Cast& cast) {
    host.Start(cast.arena);
    SharedCatalog::Update(ShippedData::Catalog());
    SceneData::Inst()->selectedGameMode = cast.mode;
    NewManager()->StartServer(port);
    for (const Text& hero : cast.players) Join(port, hero);
    World::Use use(host);
    PlayUntil([&] { return PlayerData::Created->Count() == int(cast.players.size()); });
    for (int id = 0; const Text& hero : cast.bots)
      GameplayManager::Inst()->SpawnAIData(std::to_string(id++), "", hero, 0, 0);
    PlayUntil(IsActive);
    ModeManagerBase::Inst()->Settings()->causesToFinish = GameFinishCause::None;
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

  void ForEachClient(const std::function<void()>& visit) {
    for (auto& player : m_Players) {
      World::Use use(player->world);
      visit();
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
  void Join(uint16_t port, const Text& hero) {
    m_Players.emplace_back(std::make_unique<Player>())->world.Start("Empty");
    net::NetworkServer::OverrideHeadlessValue(false);
    LocalPlayerInfo::SetPlayerID("player " + std::to_string(m_Players.size()));
    SecurePlayerPrefs::SetString("selected_character", hero);
    NewManager()->StartClient("127.0.0.1", port);
  }
  void PlayUntil(const std::function<bool()>& isSo) {
    for (int i = 0; i < 3000 && !isSo(); ++i) PlayClients(), host.Frame();
  }

  std::vector<std::unique_ptr<Player>> m_Players;
};

}  // namespace game
