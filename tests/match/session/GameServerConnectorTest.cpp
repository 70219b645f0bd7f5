#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"

#include "match/rules/GameplaySettings.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "models/RoomModel.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "online/TesselManager.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselRooms.h"
#include "support/Words.h"
#include "support/match/RoofMatch.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct GameServerConnectorTest : RoofMatch {
  static void AddConnector() {
    Object& object = *NewObject("Connector");
    KeepAcrossScenes(&object);
    object.AddComponent<GameServerConnector>();
    auto host = object.AddComponent<MatchHost>();
    host->gameplaySettings = Resources::Load<GameplaySettings>("Match/Gameplay");
    host->networkManagerPrefab = Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager");
  }
  Peer& AddBob() {
    Peer& bob = AddPeer("");
    bob.In([&] {
      Destroy(bob.manager->GetObject());  // each match brings its own
      LocalPlayerInfo::SetPlayerID("bob");
      AddConnector();
    });
    Frame();
    return bob;
  }
  void Visit(Peer& player) {
    player.In([] { GameServerConnector::Inst()->Connect("localhost:7777"); });
    Run(1);
  }
  Text ToldInTheMenu(Peer& player) {
    Run(0.5);
    return player.In([] {
      EXPECT_EQ(Scenes::ActiveName(), "MainMenu");
      Ref<UIPopup> toast = UIPopup::Toast();
      return toast->IsOpen() ? toast->titleText->GetTextValue() : Text("");
    });
  }
};

TEST_F(GameServerConnectorTest, JoinsAndLeaves) {
  Peer& host = Host("");
  Peer& client = AddBob();
  client.ExpectLine("Endpoint is null");
  client.ExpectLine("Already have a connection");
  client.In([&] {
    SecurePlayerPrefs::SetString("selected_character", "h_panda");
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
  Peer& client = AddBob();
  client.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  auto join = [&] { Visit(client); };
  auto told = [&] { return ToldInTheMenu(client); };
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

TEST_F(GameServerConnectorTest, WhomHisRoomLeadsBackToAMatchThatHeHadLeftHearsOfNoRemoval) {
  Peer& host = Host("");
  Peer& client = AddBob();
  client.In([] {
    net::NetworkServer::OverrideHeadlessValue(false);
    Ref<TesselManager> session = NewObject("Session")->AddComponent<TesselManager>();
    KeepAcrossScenes(session->GetObject());
    auto room = Shared<RoomModel>::Make();
    room->state = RoomState::InMatch;
    room->assignedMatch = Fresh;
    room->assignedMatch->endpoint = "localhost:7777";
    session->Rooms->Room.UpdateValue(room);
  });
  Visit(client);
  for (const char* missing : {"LeaderboardClient", "MissionManager"}) client.ExpectLine(missing);  // of the menu's
  host.In([] { PlayerData::FindById("bob")->NetPlayer()->ServerKickOut(); });
  EXPECT_NE(ToldInTheMenu(client), Words("#removedFromMatch"));
}

TEST_F(GameServerConnectorTest, OnlyWhoseLineBrokeIsBack) {
  Host("");
  Peer& client = AddBob();
  auto joins = [&] {
    Visit(client);
    return client.In([] { return net::NetworkClient::IsActive() && GameServerConnector::Inst()->IsBack(); });
  };
  EXPECT_FALSE(joins());
  client.In([] { net::NetworkClient::Connection()->Disconnect(net::EndReason::Lost); });
  Run(0.5);
  EXPECT_TRUE(joins());
  client.In([] { GameServerConnector::Inst()->ExitToMenu(); });
  Run(0.5);
  EXPECT_FALSE(joins()) << "the same host plays match after match";
}

TEST_F(GameServerConnectorTest, WhoSignsOutLeavesNoGhostInHisMatch) {
  Peer& host = Host("");
  Peer& client = AddBob();
  client.In([] { KeepAcrossScenes(NewObject("Session")->AddComponent<TesselManager>()->GetObject()); });
  Visit(client);
  ASSERT_TRUE(host.In([] { return !NetworkPlayer::Spawned->IsEmpty(); }));
  client.In([] {
    DestroyNow(GameServerConnector::Inst()->GetObject());
    AddConnector();  // of his next session
  });
  Run(0.5);
  EXPECT_FALSE(client.In(&net::NetworkClient::IsActive));
  EXPECT_TRUE(host.In([] { return NetworkPlayer::Spawned->IsEmpty(); }));
}

TEST_F(GameServerConnectorTest, PicksAnArena) {
  Peer& player = AddPeer("");
  player.ExpectLine("There is no arena for the mode chess");
  player.In([] {
    AddConnector();
    MatchHost& host = *MatchHost::Inst();
    auto& scenes = host.gameplaySettings->allScenes;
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
      host.preferredArenas = preferred;
      host.StartMatch("brawl");
      EXPECT_TRUE(host.preferredArenas.IsEmpty());
      return loading;
    };
    for (const char* played : {"Rooftop", "Yard", "Gallery"})
      MatchEventsHistory::FinishedTeamMatches->Value.Add({.sceneId = played});
    for (int i = 0; i < 10; ++i) EXPECT_EQ(pick({"Ruin"}), "Rooftop") << "neither closed nor lately played";
    EXPECT_EQ(pick({"Yard"}), "Yard");
    host.StartMatch("chess");
    UISceneLoader::OnSceneLoading->Clear();
  });
}

}  // namespace
}  // namespace game
