/*
 * Starts hosts and joins clients for a match whose rules keep it from beginning, and compares the
 * player records that the peers hold. Start prepares a host's catalogue, settings and rules before
 * it opens the server; Join sets up a client's player and then connects it. Both return before
 * anything has travelled, so a test runs some frames before it looks at Record or Records.
 */
#include "support/match/RoofMatch.h"

#include "engine/base/Json.h"
#include "match/net/ClusterManager.h"
#include "services/LocalFleet.h"

namespace game {

RoofMatch::RoofMatch() : TestMatch("content", 1, ClassOf<GameNetworkManager>()) {}

void RoofMatch::Adapt(GameModeSettings& rules) {
  rules.maxWaitDuration = -1;
  rules.maxPreperationDuration = 1e6f;
  // No state of the match brings heroes in by itself; tests spawn them.
  rules.whenToSpawnCharacters = rules.whenToRespawnCharacters = MatchStatus::None;
  // Wide enough that heroes can be put far from the roof and still be within bounds.
  SceneData::Inst()->Settings()->bounds = {{Vector3(-1000), Vector3(1000)}};
}

void RoofMatch::ClearRoof() {
  for (const char* name : {"Presentation", "Roof"}) DestroyNow(Scenes::FindObject(name));
}

RoofMatch::Peer& RoofMatch::Start(Peer& host, const Text& playerId) {
  host.In([&] {
    SharedCatalog::Update(ShippedData::Catalog());
    host.manager->sett = Resources::Load<net::NetworkSettings>("Network/Settings");
    host.manager->InitializeSingleton();
    // Each allowed mode is changed before the server starts, whichever of them is played later.
    // Adapt is virtual, so a derived match has its say here.
    for (const auto& mode : SceneData::Inst()->AllAllowedModes()) Adapt(*mode->Settings());
    if (!playerId.IsEmpty()) LocalPlayerInfo::SetPlayerID(playerId);
    // With an id the host plays too; without one it only serves.
    playerId.IsEmpty() ? host.manager->StartServer() : host.manager->StartHost();
  });
  return host;
}

RoofMatch::Peer& RoofMatch::HostRoom(const std::string& groups, const List<Text>& users, const std::string& mode) {
  Peer& host = Host("");
  // The manager gets 0.1 s to come up before the fleet gives it a room.
  host.In([] { NewObject("Fleet")->AddComponent<ClusterManager>(); });
  Run(0.1);
  host.In([&] {
    // `groups` goes between the brackets as it is, so it must be the inside of a JSON list.
    const std::string room = R"({"mode": ")" + mode + R"(", "scene": "../Start", "groups": [)" + groups + "]}";
    services::LocalFleet::Current->Allocate({.room = ParseJson(room), .users = users});
  });
  Run(0.5);
  return host;
}

RoofMatch::Peer& RoofMatch::Join(const Text& playerId, const Text& heroId) {
  Peer& client = AddPeer("");
  client.In([&] {
    LocalPlayerInfo::SetPlayerID(playerId);
    SecurePlayerPrefs::SetString("selected_character", heroId);
  });
  Connect(client);
  return client;
}

void RoofMatch::Connect(Peer& client) {
  client.In([&] { client.manager->StartClient("localhost", client.manager->sett->defaultPort); });
}

NetworkCharacter* RoofMatch::SpawnHero(const Text& playerId, Vector3 place) {
  auto* character = Clone(Resources::Load<NetworkCharacter>("Prefabs/Characters/h_panda"), place, Quaternion());
  // Without a record the character keeps its controller as cloned.
  if (Ref<PlayerData> record = PlayerData::FindById(playerId)) character->SetControllerID(record->ControllerID());
  net::NetworkServer::Spawn(character->GetObject());
  return character;
}

PlayerData* RoofMatch::Record(Peer& peer, const Text& playerId) {
  // Null until the record has reached the peer, so callers ask again after some frames.
  return peer.In([&] { return PlayerData::FindById(playerId, true).Get(); });
}

std::string RoofMatch::Records(Peer& peer) {
  return peer.In([] {
    std::string text;
    // In the order of Spawned, so two peers agree only if that order agrees as well.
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

void RoofMatch::ExpectSameRecords() {
  // The first peer, normally the host, sets the measure for the rest.
  std::string expected = Records(peers[0]);
  for (size_t i = 1; i < peers.size(); ++i) EXPECT_EQ(Records(peers[i]), expected) << "peer " << i;
}

}  // namespace game
