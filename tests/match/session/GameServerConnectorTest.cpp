#include "match/session/GameServerConnector.h"

#include "match/rules/GameplaySettings.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "online/records/SceneSettings.h"
#include "support/Words.h"
#include "support/match/RoofMatch.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct GameServerConnectorTest : RoofMatch {
  static void AddConnector() {
    auto connector = NewObject("Connector")->AddComponent<GameServerConnector>();
    KeepAcrossScenes(connector->GetObject());
    connector->gameplaySettings = Resources::Load<GameplaySettings>("Match/Gameplay");
    connector->networkManagerPrefab = Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager");
  }
};

TEST_F(GameServerConnectorTest, JoinsAndLeaves) {
  Peer& host = Host("");
  Peer& client = AddPeer("");
  client.In([&] { Destroy(client.manager->GetObject()); });  // each match brings its own
  Frame();
  client.ExpectLine("Endpoint is null");
  client.ExpectLine("Already have a connection");
  client.In([&] {
    LocalPlayerInfo::SetPlayerID("bob");
    SecurePlayerPrefs::SetString("selected_character", "h_panda");
    AddConnector();
    GameServerConnector::Inst()->Connect("");
    GameServerConnector::Inst()->Connect("localhost:7777");
    GameServerConnector::Inst()->Connect("localhost:7777");
  });
  Run(1);
  EXPECT_TRUE(Record(host, "bob"));
  client.In([] { EXPECT_EQ(Scenes::ActiveName(), "Rooftop"); });
  client.In([] { GameServerConnector::Inst()->ExitToMenu(); });
  Run(0.5);
  client.In([] { EXPECT_EQ(Scenes::ActiveName(), "MainMenu"); });
  host.In([] { EXPECT_TRUE(NetworkPlayer::Spawned->IsEmpty()); });
}

TEST_F(GameServerConnectorTest, TellsInTheMenuWhyAMatchEnded) {
  Peer& host = Host("");
  Peer& client = AddPeer("");
  client.In([&] {
    net::NetworkServer::OverrideHeadlessValue(false);
    Destroy(client.manager->GetObject());
    LocalPlayerInfo::SetPlayerID("bob");
    AddConnector();
  });
  Frame();
  auto join = [&] {
    client.In([] { GameServerConnector::Inst()->Connect("localhost:7777"); });
    Run(1);
  };
  auto told = [&] {
    Run(0.5);
    return client.In([] {
      EXPECT_EQ(Scenes::ActiveName(), "MainMenu");
      Ref<UIPopup> toast = UIPopup::Toast();
      return toast->IsOpen() ? toast->titleText->GetTextValue() : Text("");
    });
  };
  host.In([&] { host.manager->sett->maxConnections = 0; });
  join();
  EXPECT_EQ(told(), Words("#matchIsFull")) << "who comes from the practice room is between two scenes";
  host.In([&] { host.manager->sett->maxConnections = 8; });
  join();
  host.In([] { PlayerData::FindById("bob")->NetPlayer()->ServerKickOut(); });
  EXPECT_EQ(told(), Words("#removedFromMatch"));
  join();
  host.In([] { PlayerData::FindById("bob")->NetPlayer()->ServerKickOut(net::EndReason::OtherVersion); });
  EXPECT_EQ(told(), Words("#otherVersion"));
  host.In([&] { host.manager->sett->maxConnections = 0; });
  join();
  EXPECT_EQ(told(), Words("#matchIsFull"));
  host.In([&] { host.manager->sett->maxConnections = 8; });
  join();
  client.In([] { GameServerConnector::Inst()->ExitToMenu(); });
  EXPECT_EQ(told(), "") << "he went by himself";
}

TEST_F(GameServerConnectorTest, PicksAnArena) {
  Peer& player = AddPeer("");
  player.ExpectLine("There is no arena for the mode chess");
  player.In([] {
    AddConnector();
    GameServerConnector& connector = *GameServerConnector::Inst();
    auto& scenes = connector.gameplaySettings->allScenes;
    scenes.Clear();
    for (Text id : {"Yard", "Gallery", "Rooftop", "Ruin"}) {
      scenes.Add(Shared<SceneSettings>::Make());
      scenes.Last()->id = id;
      scenes.Last()->supportedModes = {"brawl"};
    }
    scenes.Last()->disabled = true;
    Text loading;
    UISceneLoader::OnSceneLoading->Add([&](const Text& name) { loading = name; });
    auto pick = [&](List<Text> preferred) {
      connector.localGamePreferedSceneIds = preferred;
      connector.StartLocalMatch("brawl");
      EXPECT_TRUE(connector.localGamePreferedSceneIds.IsEmpty());
      return loading;
    };
    for (const char* played : {"Rooftop", "Yard", "Gallery"})
      MatchEventsHistory::FinishedTeamMatches->Value.Add({.sceneId = played});
    for (int i = 0; i < 10; ++i) EXPECT_EQ(pick({"Ruin"}), "Rooftop") << "neither closed nor lately played";
    EXPECT_EQ(pick({"Yard"}), "Yard");
    connector.StartLocalMatch("chess");
    UISceneLoader::OnSceneLoading->Clear();
  });
}

}  // namespace
}  // namespace game
