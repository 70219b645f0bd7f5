#include "match/net/Stranger.h"
#include "services/LocalFleet.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

PerWorld<std::string> s_Changes;

struct JoiningTest : RoofMatch {
  static int Connections() { return net::NetworkServer::Connections().Count(); }
  static void Begin() {
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
  }  // who leaves now keeps his place
};

TEST_F(JoiningTest, EverybodyHasTheSameRecords) {
  Peer &host = Host("ann"), &bob = Join("bob", "h_wolf");
  bob.In([] { LocalPlayerInfo::SetSelectedSkins({GD::IDs::SKIN_HATS_IDS[1], GD::IDs::SKIN_MASKS_IDS[0]}); });
  Run(0.5);
  PlayerData* record = Record(host, "bob");
  ASSERT_TRUE(record);
  host.In([&] {
    EXPECT_TRUE(record->IsReady());
    EXPECT_TRUE(record->Connected());
    EXPECT_EQ(record->HeroId(), "h_wolf");
    EXPECT_EQ(record->skins.Count(), 2);
    EXPECT_EQ(record->Name(), "bob");
    EXPECT_EQ(ModeManagerBase::Inst()->MatchStatus(), MatchStatus::Preparation);
    record->SetTeamID(2);
    record->SetScore(7.5f);
  });
  Run(0.1);
  ExpectSameRecords();
  Peer& late = Join("cid");
  Run(0.5);
  ExpectSameRecords();
  for (Peer& peer : peers)
    peer.In([&] {
      EXPECT_EQ(PlayerData::Created->Count(), 3);
      EXPECT_EQ(Teams::GetTeam(2)->GetTotalScore(), 7.5f);
      EXPECT_TRUE(PlayerData::FindById("cid")->NetPlayer()->Data() == PlayerData::FindById("cid"));
      EXPECT_EQ(PlayerData::FindById("cid")->IsControlledLocally(), &peer == &late);
      EXPECT_EQ(PlayerData::FindByController(2)->PlayerID(), "bob");
      EXPECT_EQ(Teams::LocalTeam(), &peer == &bob ? 2 : 0);
    });
}

TEST_F(JoiningTest, OnlyWhatIsKnownGetsIn) {
  Peer &host = Host(""), &client = Join("eve", "../../Scenes/Start");
  Run(0.5);
  host.In([] {
    auto record = PlayerData::FindById("eve");
    ASSERT_TRUE(record);
    EXPECT_EQ(record->HeroId(), GD::IDs::HERO_IDS[0]);
    EXPECT_EQ(record->Level(), 0);
  });
  client.In([] { EXPECT_TRUE(net::NetworkClient::IsConnected()); });

  // What a client of another make may send.
  const Text &hat = GD::IDs::SKIN_HATS_IDS[0], &action = GD::RagdollActions::ALL[0];
  Text hats = "[\"" + hat + "\"";
  for (int i = 0; i < 100; ++i) hats += ",\"" + hat.Str() + "\"";
  struct Case {
    Text skins, actions;
    int skinCount, actionCount;
  } cases[] = {{"", "[]", 0, 0},
               {"{", "[1, 2]", 0, 0},
               {hats + "]", "[\"" + action + "\", \"fly\", null]", 1, 1},
               {std::string(5000, '['), "null", 0, 0},
               {R"(["../Mode"])", "", 0, 0}};
  host.In([&] {
    for (int i = 0; i < std::ssize(cases); ++i) {
      auto player = Clone(Resources::Load<NetworkPlayer>("Prefabs/Match/Player"));
      net::NetworkServer::Spawn(player->GetObject());
      player->CmdAssignPlayerData("guest" + std::to_string(i), Text(), "h_panda", cases[i].skins, cases[i].actions);
      ASSERT_TRUE(player->HasData()) << i;
      EXPECT_TRUE(player->Data()->IsReady()) << i;
      EXPECT_EQ(player->Data()->skins.Count(), cases[i].skinCount) << i;
      EXPECT_EQ(player->Data()->ragdollActions.Count(), cases[i].actionCount) << i;
    }
  });
}

TEST_F(JoiningTest, WithoutAnIdNobodyGetsIn) {
  Peer &host = Host(""), &client = Join("  ");
  client.ExpectLine("LocalPlayerInfo.PlayerID is Empty!");
  host.ExpectLine("Connected PlayerID is Empty!");
  Join(std::string(200, 'x'));
  Run(0.5);
  host.In([] {
    EXPECT_EQ(Connections(), 0);
    EXPECT_EQ(PlayerData::Spawned->Count(), 0);
  });
}

TEST_F(JoiningTest, LivingDoubleIsRefused) {
  Peer &host = Host(""), &first = Join("bob");
  Run(0.5);
  PlayerData* record = Record(host, "bob");
  host.ExpectLine("Kicking player, because unique ID is not provided. Connection Ids : 1 2 playerID bob");
  for (int i = 0; i < 3; ++i) {  // the host reads of it once a minute
    Peer& second = Join("bob");
    Run(1);
    EXPECT_FALSE(second.In([] { return net::NetworkClient::IsActive(); }));
  }
  EXPECT_TRUE(first.In([] { return net::NetworkClient::IsConnected() && NetworkPlayer::HasLocal(); }));
  host.In([&] {
    EXPECT_TRUE(PlayerData::FindById("bob") == record);
    EXPECT_TRUE(record->Connected());
    EXPECT_EQ(Connections(), 1);
  });
}

TEST_F(JoiningTest, PlacesBelongToPlayers) {
  Peer& host = Host("");
  host.In([&] { host.manager->sett->maxConnections = 3; });
  Peer &bob = Join("bob"), &cid = Join("cid");
  Run(0.5);
  auto isIn = [](Peer& peer) { return peer.In(&NetworkPlayer::HasLocal); };
  Peer& outside = AddPeer();
  std::optional<Stranger> stranger;
  outside.In([&] {
    stranger.emplace(Stranger::Attack{.strike = [](Stranger&) {}}, **net::Transport::Kind, 7777);
    stranger->Play();
  });
  Run(0.2);
  EXPECT_EQ(host.In(&Connections), 3);
  Peer& dan = Join("dan");
  Run(0.5);
  EXPECT_TRUE(isIn(bob) && isIn(cid) && isIn(dan)) << "who has not joined makes room";
  Peer& eli = Join("eli");
  Run(0.5);
  EXPECT_FALSE(isIn(eli));

  line.Way(bob.world).cut = true;
  Run(11);
  Connect(eli);
  Run(0.5);
  EXPECT_TRUE(isIn(cid) && isIn(dan) && isIn(eli)) << "then who isn't heard any more";
  outside.In([&] { stranger.reset(); });
}

// Bob comes back before the host has noticed that his first connection is dead.
TEST_F(JoiningTest, SilentPlayerGetsHisRecordBack) {
  Peer &host = Host("ann"), &lost = Join("bob");
  Run(0.5);
  PlayerData* record = Record(host, "bob");
  host.In([&] {
    Begin();
    record->SetScore(5);
  });
  line.Way(lost.world).cut = true;
  Run(12);
  host.In([&] {
    ModeEventsBase::OnPlayerConnectionChange->Add([](auto*, bool connected) { *s_Changes += connected ? "+" : "-"; });
    EXPECT_EQ(Connections(), 2);
  });
  Peer& again = Join("bob");
  Run(1);
  host.In([&] {
    EXPECT_TRUE(PlayerData::FindById("bob") == record);
    EXPECT_TRUE(record->Connected());
    EXPECT_EQ(record->NetPlayer()->Identity()->connectionToClient->connectionId, 2);
    EXPECT_EQ(NetworkPlayer::Spawned->Count(), 2);
    EXPECT_EQ(*s_Changes, "") << "nobody was told that he had gone";
  });
  EXPECT_EQ(Records(again), Records(host));
  EXPECT_EQ(again.In([&] { return (*NetworkPlayer::Local)->Data()->Score(); }), 5);
}

// Nor does he get rid of his wounds by joining twice.
TEST_F(JoiningTest, AHeroAboutToLoseStaysAsHeIs) {
  Peer &host = Host(""), &bob = Join("bob");
  Run(0.5);
  const Ref<PlayerData> record = Record(host, "bob");
  const Ref<NetworkCharacter> hero = host.In([] {
    Begin();
    return SpawnHero("bob");
  });
  host.In([&] { hero->SetHealth(5); });
  auto expectSame = [&](const char* when, bool isIn) {
    host.In([&] {
      EXPECT_EQ(PlayerData::FindById("bob"), record) << when;
      EXPECT_EQ(record->Character(), hero) << when;
      EXPECT_EQ(hero->Health(), 5) << when;
      EXPECT_EQ(record->Connected(), isIn) << when;
    });
  };
  host.ExpectLine("Kicking player, because unique ID is not provided."),
      host.ExpectLine("Connected PlayerID is Empty!");
  for (const char* id : {"bob", "eve", " "}) {
    bob.In([&] { (*NetworkPlayer::Local)->CmdAssignPlayerData(id, "", "h_panda", "[]", "[]"); });
    Run(0.5);
    EXPECT_FALSE(bob.In(&net::NetworkClient::IsActive));
    expectSame(id, false);
    Connect(bob);
    Run(0.5);
    expectSame("he is back", true);
  }

  // Honestly, while the host still believes in his old line.
  line.Way(bob.world).cut = true;
  Run(5);
  Peer& again = Join("bob");
  Run(0.5);
  EXPECT_FALSE(again.In(&net::NetworkClient::IsActive));
  expectSame("too early", true);
  Run(6);
  Connect(again);
  Run(0.5);
  EXPECT_TRUE(again.In([&] { return (*NetworkPlayer::Local)->Data()->Character()->IsControlledLocally(); }));
  expectSame("his old line is silent", true);
}

TEST_F(JoiningTest, WhoLeavesKeepsHisPlace) {
  Peer &host = Host(""), &client = Join("bob");
  Run(0.5);
  PlayerData* record = Record(host, "bob");
  host.In([&] {
    Begin();
    record->SetTeamID(1);
  });
  client.In([&] { client.manager->StopClient(); });
  Run(0.5);
  host.In([&] {
    EXPECT_FALSE(record->Connected());
    EXPECT_FALSE(record->HasNetPlayer());
  });
  Connect(client);
  Run(0.5);
  host.In([&] {
    EXPECT_TRUE(PlayerData::FindById("bob") == record);
    EXPECT_TRUE(record->Connected());
    EXPECT_EQ(record->TeamID(), 1);
  });
}

TEST_F(JoiningTest, WhoIsKickedLeavesNothing) {
  Peer &host = Host("ann"), &client = Join("bob");
  Run(0.5);
  host.In([] { SpawnHero("bob"); });
  Run(0.1);
  EXPECT_EQ(client.In([] { return (*NetworkPlayer::Local)->Data()->Character()->IsControlledLocally(); }), true);
  host.In([] {
    PlayerData::FindById("bob")->NetPlayer()->ServerKickOut();
    EXPECT_TRUE(ServerInputManager::Controllers->Contains(2)) << "until the frame ends";
  });
  Run(0.5);
  host.In([] {
    EXPECT_EQ(PlayerData::Created->Count(), 1);
    EXPECT_EQ(NetworkCharacter::Spawned->Count(), 0);
    EXPECT_FALSE(ServerInputManager::Controllers->Contains(2));
    EXPECT_EQ(Connections(), 1);
  });
  EXPECT_FALSE(client.In([] { return net::NetworkClient::IsActive(); }));
}

TEST_F(JoiningTest, AllocatedServerTakesInItsUsers) {
  Peer& host = Host("");
  host.In([] { services::LocalFleet::Current->Allocate({.tickets = {"t1"}, .users = {"bob", "cid"}}); });
  Peer& bob = Join("bob");
  bob.In([] { *LocalPlayerInfo::TicketID = "t1"; });
  Join("cid");
  Join("eve").In([] { *LocalPlayerInfo::TicketID = "t1"; });
  Run(1);
  host.In([] {
    EXPECT_EQ(Connections(), 1);
    EXPECT_EQ(PlayerData::Created->Count(), 1);
    EXPECT_EQ(PlayerData::Created->First()->PlayerID(), "bob");
    EXPECT_EQ(PlayerData::Created->First()->TicketID(), "t1");
  });
}

TEST_F(JoiningTest, NextMatchStartsAnew) {
  Peer &host = Host("ann"), &client = Join("bob");
  int components = 0;
  for (int match = 0; match < 3; ++match) {
    Run(0.5);
    ExpectSameRecords();
    host.In([&] {
      EXPECT_EQ(PlayerData::Created->Count(), 2);
      EXPECT_EQ(PlayerData::FindById("ann")->ControllerID(), 1);
      int all = Scenes::FindAll<Component>(WithInactive).Count();
      if (match > 0) EXPECT_EQ(all, components);
      components = all;
      host.manager->StopHost();
    });
    Run(0.5);
    for (Peer& peer : peers)
      peer.In([] {
        EXPECT_EQ(PlayerData::Spawned->Count(), 0);
        EXPECT_FALSE(ModeManagerBase::HasInstance());
        EXPECT_TRUE(ServerInputManager::Controllers->IsEmpty());
      });
    host.In([&] { host.manager->StartHost(); });
    Connect(client);
  }
}

}  // namespace
}  // namespace game
