#pragma once

#include "engine/world/Resources.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/ServerInputManager.h"
#include "match/players/Teams.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/session/GameNetworkManager.h"
#include "models/ShippedData.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "support/net/TestMatch.h"

namespace game {

// A match on the roof that players join by their ids; "" is a dedicated host.
//   struct JoiningTest : RoofMatch {};
//   Peer &host = Host("ann"), &client = Join("bob");
//   Run(0.5);
struct RoofMatch : net::TestMatch {
  RoofMatch() : TestMatch("content", 1, ClassOf<GameNetworkManager>()) {}

  // The host's rules. Most tests look at records only, or put heroes where they want them: no match begins.
  virtual void Adapt(GameModeSettings& rules) {
    rules.maxWaitDuration = -1;
    rules.maxPreperationDuration = 1e6f;
    rules.whenToSpawnCharacters = rules.whenToRespawnCharacters = MatchStatus::None;
    SceneData::Inst()->Settings()->bounds = {{Vector3(-1000), Vector3(1000)}};
  }

  // For a peer in the arena whose test builds another stage, with a camera of its own.
  static void ClearRoof() {
    for (const char* name : {"Presentation", "Roof"}) DestroyNow(Scenes::FindObject(name));
  }

  Text arena = "Rooftop";
  Peer& Host(const Text& playerId) { return Start(AddPeer(arena), playerId); }
  Peer& Start(Peer& host, const Text& playerId) {
    host.In([&] {
      SharedCatalog::Update(ShippedData::Catalog());
      host.manager->sett = Resources::Load<net::NetworkSettings>("Network/Settings");
      host.manager->InitializeSingleton();
      for (const auto& mode : SceneData::Inst()->AllAllowedModes()) Adapt(*mode->Settings());
      if (!playerId.IsEmpty()) LocalPlayerInfo::SetPlayerID(playerId);
      playerId.IsEmpty() ? host.manager->StartServer() : host.manager->StartHost();
    });
    return host;
  }

  Peer& Join(const Text& playerId, const Text& heroId = "h_panda") {
    Peer& client = AddPeer("");
    client.In([&] {
      LocalPlayerInfo::SetPlayerID(playerId);
      SecurePlayerPrefs::SetString("selected_character", heroId);
    });
    Connect(client);
    return client;
  }
  static void Connect(Peer& client) {
    client.In([&] { client.manager->StartClient("localhost", client.manager->sett->defaultPort); });
  }

  // On the host, in front of the shaft. Without a player nobody steers it.
  static NetworkCharacter* SpawnHero(const Text& playerId = {}, Vector3 place = {0, 0.1f, -4}) {
    auto* character = Clone(Resources::Load<NetworkCharacter>("Prefabs/Characters/h_panda"), place, Quaternion());
    if (Ref<PlayerData> record = PlayerData::FindById(playerId)) character->SetControllerID(record->ControllerID());
    net::NetworkServer::Spawn(character->GetObject());
    return character;
  }

  // The same record on a peer, once it is there.
  static PlayerData* Record(Peer& peer, const Text& playerId) {
    return peer.In([&] { return PlayerData::FindById(playerId, true).Get(); });
  }

  // All records as they look on a peer.
  static std::string Records(Peer& peer) {
    return peer.In([] {
      std::string text;
      for (PlayerData& record : *PlayerData::Spawned) {
        text += Format("{0} {1} {2} {3} ready:{4} controller:{5} team:{6} score:{7} {8}/{9}/{10}/{11}", record.NetId(),
                       record.PlayerID(), record.PlayerName(), record.HeroId(), record.IsReady(), record.ControllerID(),
                       record.TeamID(), record.Score(), record.Hitpoints(), record.Attack(), record.Level(),
                       record.Trophies())
                    .Str();
        for (const auto* list : {&record.skins, &record.ragdollActions})
          for (const Text& id : *list) text += " " + id.Str();
        text += "\n";
      }
      return text;
    });
  }
  void ExpectSameRecords() {
    std::string expected = Records(peers[0]);
    for (size_t i = 1; i < peers.size(); ++i) EXPECT_EQ(Records(peers[i]), expected) << "peer " << i;
  }
};

}  // namespace game
