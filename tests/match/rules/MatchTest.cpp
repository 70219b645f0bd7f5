/*
 * Plays whole matches between a host and its clients and checks the course from waiting to the
 * result: who is let in, which side he gets, when bots stand in and when the match starts, ends or
 * vanishes. Tests open a host at home, on a server or for a room, let peers join and leave, and
 * run the time between. State is read and changed inside a peer's In, where Match, Rules and
 * Player find that world's objects. Many of the durations are tuned to the waiting times of the
 * rules, so they must be changed together.
 */
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/players/AI_BackendData.h"
#include "match/rules/GameplayOptions.h"
#include "match/rules/MatchResult.h"
#include "net/NetworkTime.h"
#include "online/records/SceneSettings.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

// Filled by Watch and read back with In on the same peer. It holds only changes that come after
// Watch was called.
PerWorld<std::string> s_Story;

// Keeps what a client is told at the end.
class Screen : public Component, public IClientListener<MatchResultMessage> {
  DESCRIBED(Screen, Component)
 public:
  // A list, so that a test can demand exactly one result and notice a second one.
  std::vector<MatchResultMessage> results;
  void OnCreate() override { MatchResultChannel::Register(this); }
  void OnClientReceive(net::Connection&, const MatchResultMessage& result) override { results.push_back(result); }
};
REGISTER(Screen);

struct MatchTest : RoofMatch {
  // Has to be cleared before a host is opened, because Adapt reads it when the rules are set up.
  // Players then have no heroes, and the test is about records and states only.
  bool hasHeroes = true;
  void Adapt(GameModeSettings& rules) override {
    for (const Ref<GameMode>& mode : SceneData::Inst()->AllAllowedModes())  // bots that don't score
      mode->aiDataPrefab = Resources::Load<PlayerData>("Prefabs/Modes/Dummy");
    if (!hasHeroes) rules.whenToSpawnCharacters = rules.whenToRespawnCharacters = MatchStatus::None;
  }

  static ModeManagerBase& Match() { return *ModeManagerBase::Inst(); }
  static GameModeSettings& Rules() { return *Match().Settings(); }
  // The player must exist, as the result is dereferenced at once. To ask whether somebody is
  // there, use FindById.
  static PlayerData& Player(const Text& id) { return *PlayerData::FindById(id, true); }
  static void Watch() {
    ModeEventsBase::OnMatchStatusChange->Add(
        [](MatchStatus status, MatchStatus) { *s_Story += std::string(EnumText(status)) + " "; });
  }
  // Kept across scenes, because the match may load another one between the start and the result.
  static Screen* AddScreen() {
    Object* screen = NewObject("Screen");
    KeepAcrossScenes(screen);
    return screen->AddComponent<Screen>();
  }
  // At home nobody waits for strangers. The bots only stand there.
  Peer& HostAtHome(const Text& playerId) {
    Peer& host = Host(playerId);
    host.In([] {
      net::NetworkServer::OverrideHeadlessValue(false);
      // Added before the match gets its bots, so that each of them is switched off as it appears
      // and none disturbs the scores.
      AI_Controller::OnSpawned->Add([](AI_Controller* bot) { bot->SetEnabled(false); });
    });
    return host;
  }
};

TEST_F(MatchTest, GoesThroughAllStates) {
  Peer& host = HostAtHome("ann");
  Peer& client = Join("bob");
  std::vector<Ref<Screen>> screens;
  for (Peer& peer : peers) screens.push_back(peer.In(&AddScreen));
  Run(4);
  // The match is already active here, so the story must consist of the end alone.
  host.In(&Watch);
  host.In([] {
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active);
    EXPECT_EQ(PlayerData::Created->Count(), 6);
    EXPECT_EQ(Hero::Spawned->Count(), 6);
    EXPECT_EQ(Teams::GetTeam(Team::BLUE)->Players.Count(), 3);
    EXPECT_EQ(Teams::GetTeam(Team::RED)->Players.Count(), 3);
    std::set<Text> names;
    for (PlayerData& record : *PlayerData::Created) names.insert(record.PlayerName());
    EXPECT_EQ(names.size(), 6u);
    EXPECT_GT(Match().MatchTimeLeft(), 110);
    EXPECT_EQ(Match().MaxTeamScore(), 20);
    // Bob's side wins wherever bot 0 stands: it has 4 points or 6, the other side 2 or none. Bob
    // is also the best single player.
    Player("bob").SetScore(4);
    Player("0").SetScore(2);
  });
  Run(0.1);
  ExpectSameRecords();
  Peer& late = Join("cid");
  screens.push_back(late.In(&AddScreen));
  Run(1);
  ExpectSameRecords();
  for (Peer& peer : peers)
    peer.In([&] {
      EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active);
      EXPECT_NEAR(Match().MatchTimeLeft(), peers[0].In([] { return Match().MatchTimeLeft(); }), 0.1);
      EXPECT_EQ(Match().MaxTeamScore(), 20);
      EXPECT_NE(Player("cid").TeamID(), Team::UNSET) << "who comes late belongs to a side";
    });

  // More than 110 seconds were left above, and about 120 have passed after this.
  Run(119);
  host.In([] { EXPECT_EQ(*s_Story, "Finished "); });
  for (size_t i = 0; i < screens.size(); ++i) {
    ASSERT_EQ(screens[i]->results.size(), 1u) << i;
    const MatchResultMessage& result = screens[i]->results[0];
    EXPECT_EQ(result.winnerId, host.In([] { return Player("bob").TeamID(); }));
    EXPECT_EQ(result.mvpBonus.playerId, "bob");
    EXPECT_EQ(result.rewards.Count(), 6);
    EXPECT_TRUE(result.RewardOf("cid"));
    EXPECT_EQ(result.RewardOf("bob")->coins, 30);
  }
  // The heroes are cleared away a few seconds after the end, but those who are connected still see
  // the finished match.
  Run(6);
  for (Peer& peer : peers) peer.In([] { EXPECT_EQ(NetworkCharacter::Spawned->Count(), 0); });
  client.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::Finished); });
  Peer& tooLate = Join("dan");
  Run(1);
  tooLate.In([] { EXPECT_FALSE(net::NetworkClient::IsActive()) << "there is nothing to see any more"; });
}

TEST_F(MatchTest, AtHomeItGoesOnWhereThePlayerHasLeftIt) {
  hasHeroes = false;
  Peer& host = HostAtHome("ann");
  Run(4);
  // Reaching the target starts a second clock besides the match time, and both have to survive the
  // breaks below.
  host.In([] { Teams::GetTeam(Team::BLUE)->Players[0]->SetScore(20); });
  Run(1);
  auto expectSame = [&](const char* when, const std::function<void()>& pass) {
    // The countdown is kept as a point in time and not as a rest, so the present time is taken off
    // to compare it with the value before.
    auto left = [] {
      return std::pair(Match().MatchTimeLeft(), Match().TargetScoreCoundown() - net::NetworkTime::Time());
    };
    const auto before = host.In(left);
    pass();
    Run(0.5);
    const auto after = host.In(left);
    EXPECT_EQ(host.In([] { return Match().MatchStatus(); }), MatchStatus::Active) << when;
    // Half a second is played after each break, and 0.7 allows for it. If the 300 or 3600 seconds
    // had counted, the match would be over.
    EXPECT_NEAR(after.first, before.first, 0.7) << when;
    EXPECT_NEAR(after.second, before.second, 0.7) << when;
  };
  expectSame("his window was minimised", [&] {
    host.world.SetPaused(true);
    Run(300);
    host.world.SetPaused(false);
  });
  expectSame("his laptop slept", [&] { host.world.Frame(3600); });
}

TEST_F(MatchTest, DedicatedServerWaitsForPlayers) {
  Peer& host = Host("");
  Peer& first = Join("ann");
  Run(5);
  host.In([] {
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers);
    EXPECT_EQ(Hero::Spawned->Count(), 1) << "he may run about";
    EXPECT_TRUE(Player("ann").Character()->ControllerEnabled());
  });
  // The second player ends the waiting: one second later the preparation runs, and within three
  // more the match is active, with four bots beside the two.
  Join("bob");
  Run(1);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::Preparation); });
  Run(3);
  host.In([] {
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active);
    EXPECT_EQ(PlayerData::Created->Count(), 6);
  });
  // All are gone: it ends, and the next ones begin anew.
  for (Peer& peer : peers)
    if (&peer != &host) peer.In([&] { peer.manager->StopClient(); });
  Run(140);
  host.In([] {
    EXPECT_FALSE(ModeManagerBase::HasInstance());
    EXPECT_EQ(PlayerData::Spawned->Count(), 0);
  });
  // The server is the same, but the match is a new one and waits again.
  Connect(first);
  Run(1);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers); });
}

// Whether he means to, or his line breaks again and again.
struct ComesAndGoesTest : MatchTest {
  double SecondsToTheStart(Peer& host) {
    Join("ann");
    Peer& bob = Join("bob");
    double seconds = 0;
    // Adds up all time that passes, whether bob is there or not. A round takes 7 seconds, so a
    // limit of 15 allows two rounds and one of 43 allows six. After 90 seconds the loop gives up,
    // and the expectation fails.
    auto wait = [&](double time) {
      Run(time);
      seconds += time;
    };
    do {
      // He leaves before the preparation is over and returns when it has been broken off. If each
      // return began the waiting anew, the match would never start.
      wait(2);  // less than the preparation
      bob.In([&] { bob.manager->StopClient(); });
      wait(5);
      Connect(bob);
    } while (seconds < 90 && host.In([] { return Match().MatchStatus() != MatchStatus::Active; }));
    return seconds;
  }
};

TEST_F(ComesAndGoesTest, NobodyWaitsLongerForHim) {
  hasHeroes = false;
  EXPECT_LT(SecondsToTheStart(Host("")), 15);
}

TEST_F(ComesAndGoesTest, NorDoesTheOtherSideOfHisRoom) {
  hasHeroes = false;
  Peer& host =
      HostRoom(R"({"members": [{"id": "ann"}]}, {"members": [{"id": "bob"}, {"id": "cid"}]})", {"ann", "bob", "cid"});
  EXPECT_LT(SecondsToTheStart(host), 43);
}

TEST_F(MatchTest, WhoLeavesBreaksNothing) {
  Peer& host = Host("");
  Peer &ann = Join("ann"), &bob = Join("bob");
  auto leave = [&](Peer& peer) {
    peer.In([&] { peer.manager->StopClient(); });
    Run(0.5);
  };
  Run(1);
  leave(bob);  // during the preparation
  // Before the start, leaving takes the record away as well. The match then falls back to waiting
  // for players.
  host.In([] { EXPECT_EQ(PlayerData::Created->Count(), 1); });
  Run(4);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers); });
  leave(ann);
  host.In([] { EXPECT_FALSE(ModeManagerBase::HasInstance()); });
  Connect(ann);
  // Ann is alone, and a lone player waits for more than five seconds. Twelve are enough for the
  // match to begin with bots.
  Run(12);
  host.In([] {
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active);
    Player("ann").SetScore(3);
  });
  leave(ann);
  // In a running match her hero and her record stay behind, so she finds her 3 points again when
  // she returns.
  host.In([] { EXPECT_TRUE(Player("ann").HasCharacter()); });
  Connect(ann);
  Run(0.5);
  ann.In([] { EXPECT_EQ(Player("ann").Score(), 3); });
  host.In([] { Match().FinishMatch(); });
  leave(ann);
  Run(12);
  host.In([] { EXPECT_FALSE(ModeManagerBase::HasInstance()); });
}

// A match of three against three stays one, whoever joins. Nobody scores by that.
TEST_F(MatchTest, FriendsTakeTheBotsPlaces) {
  Peer& host = HostAtHome("ann");
  std::vector<Ref<Screen>> screens{host.In(&AddScreen)};
  Run(4);
  std::string gains;
  auto listen = [&] {
    // A friend takes over the points of the bot he replaces. That must not be announced as a gain,
    // neither at the host nor at a client, so only rises are noted.
    ModeEventsBase::OnPlayerScoreChange->Add([&](PlayerData* player, float score, float oldScore) {
      if (score > oldScore) gains += player->PlayerID().Str() + " ";
    });
  };
  auto totals = [](Peer& peer) {
    return peer.In([] { return List{Teams::GetTeam(1)->GetTotalScore(), Teams::GetTeam(2)->GetTotalScore()}; });
  };
  host.In([] {
    float points = 1;
    for (const char* id : {"0", "1", "2", "3", "4"}) Player(id).SetScore(points++);
    // Only red reaches the target: blue could have 3 + 4 + 5 = 12 points at most. This starts the
    // countdown, whose deadline must not move as friends join.
    Teams::GetTeam(Team::RED)->Players[0]->SetScore(20);
  });
  host.In(listen);
  const List<float> before = totals(host);
  const double deadline = host.In([] { return Match().TargetScoreCoundown(); });
  ASSERT_LT(deadline, 100);

  for (const char* id : {"bob", "cid", "dan", "eve", "fay"}) {
    Peer& client = Join(id);
    screens.push_back(client.In(&AddScreen));
    client.In(listen);
    Run(0.5);
    ExpectSameRecords();
    for (Peer& peer : peers) EXPECT_EQ(totals(peer), before) << id;
    host.In([&] {
      EXPECT_EQ(Match().TargetScoreCoundown(), deadline) << id;
      // Counts the people on each side by team id and leaves out the bots. With ann and four
      // friends that may be 3 and 2, but not 4 and 1.
      int people[3] = {};
      for (PlayerData& record : *PlayerData::Created) people[record.TeamID()] += !record.Backend()->IsAI();
      for (uint8_t side : {Team::BLUE, Team::RED}) EXPECT_EQ(Teams::GetTeam(side)->Players.Count(), 3) << id;
      EXPECT_LE(std::abs(people[Team::BLUE] - people[Team::RED]), 1) << id;
      EXPECT_TRUE(Player(id).HasCharacter()) << id;
    });
  }
  EXPECT_EQ(gains, "");
  // Made without connecting, so that the handler is in place before the host can turn him away.
  // Six people fill the match, and no bot is left to give way.
  Peer& seventh = AddPeer("");
  net::EndReason told{};
  seventh.In([&] {
    LocalPlayerInfo::SetPlayerID("gus");
    net::NetworkManager::OnClientDisconnected->Add([&](net::Connection* line) { told = line->endReason; });
  });
  Connect(seventh);
  Run(0.5);
  EXPECT_EQ(told, net::EndReason::Full);

  host.In([] { Match().FinishMatch(); });
  Run(0.2);
  for (const Ref<Screen>& screen : screens) {
    ASSERT_EQ(screen->results.size(), 1u);
    EXPECT_EQ(screen->results[0].rewards.Count(), 6);
    for (const char* id : {"ann", "bob", "cid", "dan", "eve", "fay"})
      EXPECT_TRUE(screen->results[0].RewardOf(id)) << id;
  }
}

// By one id after the other. Whoever has gone by himself makes room first.
TEST_F(MatchTest, AGuestFillsNoMatch) {
  Peer& host = Host("");
  Peer &ann = Join("ann"), &bob = Join("bob");
  Run(5);
  // Ann's record is remembered by its address, to show at the end that she was not replaced and
  // taken in again.
  PlayerData* own = Record(host, "ann");
  bob.In([&] { bob.manager->StopClient(); });
  Run(0.5);
  host.In([] {
    ASSERT_EQ(Match().MatchStatus(), MatchStatus::Active);
    Player("bob").SetScore(3);
  });
  Peer& guest = Join("guest");
  // Eight ids come one after the other, but there are only four bots. If each guest took a bot's
  // place, none would be left; instead he gets the place of the one who went before, first bob's
  // and then his own former one, with its 3 points.
  for (int i = 0; i < 8; ++i) {
    Run(0.3);
    host.In([&] {
      EXPECT_EQ(PlayerData::Created->Count(), 6) << i;
      EXPECT_FALSE(PlayerData::FindById("bob")) << i;
      for (const char* bot : {"0", "1", "2", "3"}) EXPECT_TRUE(PlayerData::FindById(bot)) << i;
    });
    EXPECT_EQ(Record(host, guest.In(&LocalPlayerInfo::PlayerID))->Score(), 3) << i;
    guest.In([&] {
      guest.manager->StopClient();
      // The id must change while he is offline, as he is to come back as somebody new.
      LocalPlayerInfo::SetPlayerID("guest " + ToText(i));
    });
    Run(0.1);
    Connect(guest);
  }
  Run(0.3);
  EXPECT_EQ(Record(host, "ann"), own);
  EXPECT_TRUE(ann.In(&net::NetworkClient::IsConnected));
  Connect(bob);
  Run(0.3);
  host.In([] { EXPECT_EQ(PlayerData::Created->Count(), 6) << "he gets a bot's place"; });
}

TEST_F(MatchTest, HasAnEndForEverybody) {
  hasHeroes = false;
  Peer& host = Host("");
  Peer &ann = Join("ann"), &eve = Join("eve");
  Run(5);
  host.In([] { Match().FinishMatch(); });
  Run(1);
  ann.In([&] { ann.manager->StopClient(); });
  net::EndReason told{};
  eve.In(
      [&] { net::NetworkManager::OnClientDisconnected->Add([&](net::Connection* host) { told = host->endReason; }); });
  // Eve stays at the result. She is still connected 34 seconds after the end, and by 44 the server
  // has closed the match with Ended, though she did nothing herself.
  Run(33);
  EXPECT_TRUE(eve.In(&net::NetworkClient::IsConnected)) << "who has lost his line may still come back";
  Run(10);
  EXPECT_FALSE(eve.In(&net::NetworkClient::IsActive));
  EXPECT_EQ(told, net::EndReason::Ended);
  Connect(ann);
  Run(1);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers); });
}

TEST_F(MatchTest, BotsFillTheSides) {
  hasHeroes = false;
  Peer& host = Host("");
  host.In([] {
    GameplayManager::Inst()->StartDefaultMode();
    auto add = [](const Text& id, const Text& ticket) {
      auto record = Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData"));
      record->SetTicketID(ticket);
      record->SetPlayerID(id);  // without a hero it never gets ready
      return record;
    };
    EXPECT_EQ(Match().RequiredAICount(), 4) << "even sides, and never more than five";
    add("a", "");
    // One player and five bots make three against three. The second player takes one of them off
    // again.
    EXPECT_EQ(Match().RequiredAICount(), 5);
    PlayerData* b = add("b", "");
    EXPECT_EQ(Match().RequiredAICount(), 4);
    Match().SceneSettings()->preferredTotalPlayerCount = 4;
    EXPECT_EQ(Match().RequiredAICount(), 2);
    // With a preferred total of 4, the four players need no bots as long as c and d alone share a
    // ticket. Once b belongs to them, their side has three, and a needs two bots at his.
    add("c", "t"), add("d", "t");
    EXPECT_EQ(Match().RequiredAICount(), 0);
    b->SetTicketID("t");
    EXPECT_EQ(Match().RequiredAICount(), 2) << "three who queued together get three opponents";
    Rules().gameplayType = GameplayType::Solo;
    EXPECT_EQ(Match().RequiredAICount(), 0);
    Rules().maxPossiblePlayers = 3;
    // In solo mode there are no sides to even out. Three places less four players gives -1, so
    // callers have to reckon with a negative count.
    EXPECT_EQ(Match().RequiredAICount(), -1);
  });
}

TEST_F(MatchTest, BotsAreLikeThePlayers) {
  hasHeroes = false;
  Peer& host = Host("");
  Join("ann", "h_wolf");
  Run(0.5);
  host.In([] {
    auto heroes = List<Shared<InventoryHero>>::Empty();
    // The only model for the bots: their level must be the 6 of these heroes, and their trophies
    // must lie within 100 of the 300.
    for (const Text& id : GD::IDs::HERO_IDS) heroes.Add(Shared<InventoryHero>::Make(id))->trophy = 300;
    for (const auto& hero : heroes) hero->lvl = 6;
    Player("ann").Backend()->SetDataManually("Ann", 0, 0, heroes);
    Match().FillEmptyPlayerSlotsWithAI();
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active) << "the last one was ready";
    for (const char* id : {"0", "1", "2", "3", "4"}) {
      PlayerData& bot = Player(id);
      EXPECT_TRUE(bot.Backend()->IsAI());
      EXPECT_EQ(bot.Name(), "AI_" + Text(id));
      EXPECT_EQ(bot.Level(), 6);
      EXPECT_GE(bot.Trophies(), 200);
      EXPECT_LT(bot.Trophies(), 400);
      EXPECT_EQ(bot.ragdollActions.Count(), GD::RagdollActions::ALL.Count());
    }
    // Another place becomes free: its id may still be in use.
    Player("4").NetworkDestroy();
    // The second call for the same id creates nobody. It hands back the record that exists, which
    // keeps its first hero.
    GameplayManager::Inst()->SpawnAIData("5", "", "h_panda", 0, 0);
    EXPECT_TRUE(GameplayManager::Inst()->SpawnAIData("5", "", "h_wolf", 0, 0) == &Player("5"));
    EXPECT_EQ(Player("5").HeroId(), "h_panda");
  });
}

// A custom room: its groups are the sides, its placeholders bots.
TEST_F(MatchTest, FleetBringsARoom) {
  hasHeroes = false;
  Peer& host = HostRoom(R"({"members": [{"id": "ann"}, {"id": "m.1"}]}, {"members": [{"id": "bob"}, {"id": null}]})",
                        {"ann", "bob"});
  EXPECT_TRUE(host.In([] { return SceneData::Inst()->Settings()->supportedModes.Contains("brawl"); }));
  Peer& ann = Join("ann");
  Run(0.5);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers); });
  Peer& bob = Join("bob");
  Run(0.5);
  host.In([] {
    // With the last expected player the match starts within half a second, without the preparation
    // that strangers get.
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active) << "all who are expected are here";
    // Ann, bob and the bot m.1. The member without an id brings no record.
    EXPECT_EQ(PlayerData::Created->Count(), 3);
    EXPECT_EQ(Player("ann").TeamID(), Player("m.1").TeamID());
    EXPECT_NE(Player("ann").TeamID(), Player("bob").TeamID());
    // A custom room pays less: 5 coins for a victory, where the default mode gives 30.
    EXPECT_EQ(Match().GeneratePlayerReward(&Player("ann"), false, RewardGrade::Winner).coins, 5);
  });
  for (Peer* peer : {&ann, &bob}) {
    // Asked before each one leaves, so the second round shows that the match outlives the first
    // departure. It ends with the last.
    EXPECT_TRUE(host.In([] { return ModeManagerBase::HasInstance(); }));
    peer->In([&] { peer->manager->StopClient(); });
    Run(0.5);
  }
  host.In([] { EXPECT_FALSE(ModeManagerBase::HasInstance()); });
}

// The sides are even without him.
TEST_F(MatchTest, WhoComesLateSitsWhereHeChose) {
  hasHeroes = false;
  Peer& host = HostRoom(
      R"({"members": [{"id": "ann"}, {"id": "bob"}]}, {"members": [{"id": "cid"}, {"id": "m.1"}, {"id": "m.2"}]})",
      {"ann", "bob", "cid"});
  Join("ann"), Join("bob");
  // Long enough for the match to begin without cid, with two on each side. The sizes alone would
  // then not tell where he belongs, so the room must decide it.
  Run(14);
  host.In([] { ASSERT_EQ(Match().MatchStatus(), MatchStatus::Active); });
  Join("cid");
  Run(0.5);
  host.In([] {
    EXPECT_EQ(PlayerData::Created->Count(), 5);
    EXPECT_EQ(Player("cid").TeamID(), Player("m.1").TeamID());
  });
}

// A firewall may let nobody out of there. Until bots stand in, he may still be at his last result.
TEST_F(MatchTest, ASideThatDoesNotComeIsPlayedByBotsUntilItDoes) {
  hasHeroes = false;
  Peer& host =
      HostRoom(R"({"members": [{"id": "ann"}]}, {"members": [{"id": "bob"}, {"id": "cid"}]})", {"ann", "bob", "cid"});
  Join("ann");
  Run(25);
  // An absent side is waited for longer than a single player: nothing has begun after 25 seconds,
  // but by 45 the bots play.
  host.In([] { ASSERT_EQ(Match().MatchStatus(), MatchStatus::WaitingForPlayers); });
  Run(20);
  auto expectSides = [&](int bots) {
    host.In([&] {
      ASSERT_EQ(Match().MatchStatus(), MatchStatus::Active);
      // Which colour a group gets is not assumed. The other side is found from ann's.
      const uint8_t other = Player("ann").TeamID() == Team::BLUE ? Team::RED : Team::BLUE;
      EXPECT_EQ(Teams::GetTeam(Player("ann").TeamID())->Players.Count(), 1);
      const auto& players = Teams::GetTeam(other)->Players;
      EXPECT_EQ(players.Count(), 2);
      EXPECT_EQ(std::ranges::count_if(players, [](const auto& player) { return player->Backend()->IsAI(); }), bots);
    });
  };
  expectSides(2);
  // Each latecomer takes the place of one bot, so 1 and then 0 remain, while the side keeps its
  // two players.
  for (int bots = 1; const char* late : {"cid", "bob"}) {
    Join(late);
    Run(0.5);
    expectSides(bots--);
  }
}

TEST_F(MatchTest, ASideThatComesAsTheBotsGetReadyPlaysTogether) {
  hasHeroes = false;
  Peer& host =
      HostRoom(R"({"members": [{"id": "ann"}]}, {"members": [{"id": "bob"}, {"id": "cid"}]})", {"ann", "bob", "cid"});
  Join("ann");
  while (host.In([] { return PlayerData::Created->Count() < 3; })) Run(0.1);
  Join("bob"), Join("cid");
  Run(5);
  host.In([] {
    ASSERT_EQ(Match().MatchStatus(), MatchStatus::Active);
    EXPECT_EQ(PlayerData::Created->Count(), 3);
    EXPECT_EQ(Player("bob").TeamID(), Player("cid").TeamID());
    EXPECT_NE(Player("bob").TeamID(), Player("ann").TeamID());
  });
}

// Of the three who were sent to the server one is still on his way: he looks at his last result, or his phone is slow.
struct AwaitedTest : MatchTest {
  AwaitedTest() {
    hasHeroes = false;
    host = &HostRoom(R"({"members": [{"id": "ann"}, {"id": "bob"}]}, {"members": [{"id": "cid"}, {"id": "m.1"}]})",
                     {"ann", "bob", "cid"});
    // Only ann is here when a test begins. Each test then brings bob and decides what becomes of
    // cid, the last who is expected.
    Join("ann");
    Run(2);
  }
  bool HasBegun() {
    return host->In([] { return Match().MatchStatus() == MatchStatus::Active; });
  }
  double SecondsToTheStart() {
    double seconds = 0;
    // Advances in steps of 0.1 seconds, so the answer is only that exact. A match that does not
    // start gives about 30, which fails all the limits below.
    for (; !HasBegun() && seconds < 30; seconds += 0.1) Run(0.1);
    return seconds;
  }
  Peer* host;
};

TEST_F(AwaitedTest, TheThirdPlayerToo) {
  Join("bob");
  // Still within the 10 seconds that are granted to a missing player.
  Run(8);
  EXPECT_FALSE(HasBegun());
  Join("cid");
  EXPECT_LT(SecondsToTheStart(), 0.6);
}

TEST_F(AwaitedTest, ButNotForEver) {
  Join("bob");
  EXPECT_NEAR(SecondsToTheStart(), 10, 0.6);
}

TEST_F(AwaitedTest, NotWhoHasGoneByHimself) {
  Peer& cid = Join("cid");
  Run(0.5);
  cid.In([&] { cid.manager->StopClient(); });
  Join("bob");
  // Whoever leaves on purpose is not waited for: the start comes about 2.5 seconds after bob, not
  // 10.
  EXPECT_NEAR(SecondsToTheStart(), 2.5, 0.6);
}

TEST_F(AwaitedTest, WhoHasLostHisLine) {
  Peer& cid = Join("cid");
  Run(0.5);
  // The host ends the line with the reason Lost, so cid counts as somebody who will return. After
  // 6 seconds the match is still waiting, where it would have begun long ago had he left by
  // himself.
  host->In([] { Player("cid").NetPlayer()->Identity()->connectionToClient->Disconnect(net::EndReason::Lost); });
  Join("bob");
  Run(6);
  EXPECT_FALSE(HasBegun());
  Connect(cid);
  EXPECT_LT(SecondsToTheStart(), 0.6);
}

TEST_F(MatchTest, TargetScoreEndsIt) {
  hasHeroes = false;
  Peer& host = HostAtHome("ann");
  Peer& client = Join("bob");
  Run(4);
  host.In([] {
    // Just below 20, yet it counts as reached, so rounding in the sum cannot hold up the end. The
    // countdown takes 12 seconds.
    Teams::GetTeam(Team::BLUE)->Players[0]->SetScore(19.9995f);
    EXPECT_NEAR(Match().TargetScoreCoundown(), net::NetworkTime::Time() + 12, 0.01);
  });
  Run(5);
  EXPECT_LT(client.In([] { return Match().TargetScoreCoundown(); }), 100);
  host.In([] {
    double deadline = Match().TargetScoreCoundown();
    // More points for the leading side must not push the deadline back, or it could be put off by
    // scoring on.
    Teams::GetTeam(Team::BLUE)->Players[0]->SetScore(21);
    EXPECT_EQ(Match().TargetScoreCoundown(), deadline);
    Teams::GetTeam(Team::RED)->Players[0]->SetScore(20);
    EXPECT_EQ(Match().TargetScoreCoundown(), ModeManagerBase::kNoDeadline) << "they must fight it out";
    // Blue is again alone at the target, and the countdown starts afresh. The first one would have
    // ended 7 seconds from here, but the match is still active after 11.5.
    Teams::GetTeam(Team::RED)->Players[0]->SetScore(19);
  });
  Run(11.5);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active); });
  Run(1);
  host.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::Finished); });
  client.In([] { EXPECT_EQ(Match().MatchStatus(), MatchStatus::Finished); });
}

TEST_F(MatchTest, FallenHeroesComeBack) {
  Peer& host = HostAtHome("ann");
  Run(1);
  Ref<NetworkCharacter> fallen, dead;
  host.In([&] {
    ASSERT_EQ(Match().MatchStatus(), MatchStatus::Active);
    fallen = Player("ann").Character();
    dead = Player("0").Character();
    fallen->SetEnergy(40);
    dead->SetHealthState(HealthState::Dead);
    // Shrinks each box to the plane x = 100, so that all heroes are outside and are taken away,
    // and not just the dead one.
    for (BoxVolume& box : Match().SceneSettings()->bounds) box.min.x = box.max.x = 100;
  });
  Run(0.5);
  host.In([&] {
    EXPECT_EQ(NetworkCharacter::Spawned->Count(), 0) << "outside of all boxes";
    // The upper bound is still 100, so the boxes now reach from -100 to 100 and the heroes can
    // return to the roof.
    for (BoxVolume& box : Match().SceneSettings()->bounds) box.min.x = -100;
  });
  Run(4.5);
  host.In([&] {
    EXPECT_EQ(Hero::Spawned->Count(), 6);
    EXPECT_GE(Player("ann").Character()->Energy(), 40) << "it was kept";
  });

  host.In([] {
    Watch();
    GameplayManager::Inst()->StartMode("brawl");
  });
  Run(0.5);
  host.In([] {
    // Starting a mode over a running match does not finish the old one first: no Finished is told.
    // The new match also begins without the energy that a fallen hero keeps within one match.
    EXPECT_EQ(*s_Story, "Idle Active ") << "nothing is heard of the former match";
    EXPECT_EQ(Match().MatchStatus(), MatchStatus::Active);
    EXPECT_EQ(Player("ann").Character()->Energy(), 0) << "that was another match";
  });
}

}  // namespace
}  // namespace game
