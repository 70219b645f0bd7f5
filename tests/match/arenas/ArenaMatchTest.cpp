// Bots play in every arena that has brawls.
#include "Arenas.h"
#include "engine/navigation/Navigation.h"
#include "match/bots/AI_WalkPoints.h"
#include "match/bots/BotMatch.h"
#include "match/hero/StatusHandler.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"

namespace game {
namespace {

// What ended heroes' lives.
struct Deaths {
  int afterFight = 0, afterTrap = 0;  // by what had knocked them out
  int onFeet = 0;
  int knockOuts = 0, byTraps = 0;  // all, and those that nobody dealt by hand

  int All() const { return afterFight + afterTrap + onFeet; }
};

struct ArenaMatch : BotMatch {
  void TestBody() override {}

  void Count(Deaths& deaths) {
    host->In([&] {
      ModeEventsBase::OnPlayerKnockedOut->Add([&](const Hit& hit) {
        if (hit.victim->IsIgnored()) return;
        const bool isTrap = hit.type == DamageType::KnockOutCollider;
        m_IsDownByTrap[hit.victim->PlayerID()] = isTrap;
        ++deaths.knockOuts;
        deaths.byTraps += isTrap;
      });
      ModeEventsBase::OnHealthStateChange->Add([&](NetworkCharacter* hero, HealthState state) {
        if (state == HealthState::Healthy && hero->HasData()) m_IsDownByTrap.erase(hero->Data()->PlayerID());
      });
      ModeEventsBase::OnPlayerKilled->Add([&](const Hit& hit) {
        if (hit.victim->IsIgnored()) return;
        auto down = m_IsDownByTrap.extract(hit.victim->PlayerID());
        ++(!down ? deaths.onFeet : down.mapped() ? deaths.afterTrap : deaths.afterFight);
        const Vector3 place = deeds[hit.victim->PlayerID()].place;
        if (down) return;
        const LiftedByInfo& lifted = hit.victim->Character()->Hero()->Status->LiftedBy;
        const char* how = lifted.PreviouslyDroppedUpBy && lifted.ElapsedSinceDroped() < 3 ? "thrown"
                          : hit.attacker                                                  ? "struck"
                                                                                          : "by himself";
        printf("    died on his feet at %.1f %.1f %.1f, %s\n", place.x, place.y, place.z, how);
      });
    });
  }

  // Tells where somebody was stuck, which the end of the match no longer shows.
  void PlayWithoutSticking(double seconds) {
    std::set<Text> told;
    for (double left = seconds; left > 0 && IsActive(); left -= kStep) {
      Play(kStep);
      for (const auto& [id, own] : deeds)
        if (own.stuck > 3 && told.insert(id).second)
          ADD_FAILURE() << id.Str() << " is stuck after " << seconds - left << " s at " << ToJson(own.place).Str()
                        << " on his way to " << ToJson(GoalOf(id)).Str();
    }
  }

 private:
  Vector3 GoalOf(const Text& playerId) {
    return host->In([&] { return PlayerData::FindById(playerId)->Get<AI_Controller>()->Movement->Destination; });
  }

  std::map<Text, bool> m_IsDownByTrap;  // those who lie knocked out
};

// Bots get from every spawn point to all places that they know.
void ExpectWays() {
  std::vector<Vector3> goals;
  for (const WalkPoint& point : AI_WalkPoints::Inst()->points) goals.push_back(point.position);
  for (uint8_t team : {Team::BLUE, Team::RED})
    goals.push_back(ChickenArenaBase::FindByOwner(team)->GetTransform()->Position());
  for (NetworkSpawnPoint& start : *NetworkSpawnPoint::Spawned)
    for (Vector3 goal : goals) {
      NavPath path;
      Navigation::FindPath(start.GetTransform()->Position(), goal, -1, path);
      EXPECT_EQ(path.status, NavPath::Complete) << goal.x << " " << goal.z;
    }
}

struct ArenaBrawlTest : ArenaMatch, testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaBrawlTest, testing::ValuesIn(Arenas("brawl")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaBrawlTest, BotsFindEachOther) {
  arena = GetParam();
  Begin(1);
  PlayWithoutSticking(25);
  for (const auto& [id, own] : deeds) EXPECT_GT(own.walked, 15) << id.Str();
  EXPECT_GT(Sum(&Deeds::hits), 10);
}

struct ArenaChickenTest : RoofMatch, testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaChickenTest, testing::ValuesIn(Arenas("chicken")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaChickenTest, AClientLoadsItAndThePensAreFree) {
  Peer& host = Start(AddPeer(GetParam()), "");
  host.In([] {
    SceneData::Inst()->selectedGameMode = "chicken";
    GameplayManager::Inst()->StartDefaultMode();
  });
  Peer& client = Join("bob");
  Run(1);
  ASSERT_TRUE(Record(client, "bob"));
  for (Peer* peer : {&host, &client})
    peer->In([] {
      EXPECT_EQ(Scenes::ActiveName(), GetParam());
      ExpectWays();
    });
}

struct ArenaSeasonTest : testing::TestWithParam<std::tuple<std::string, std::string>> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaSeasonTest,
                         testing::Combine(testing::ValuesIn(Arenas("brawl")),
                                          testing::Values("brawl", "crown", "chicken")),
                         [](const auto& season) { return get<0>(season.param) + "_" + get<1>(season.param); });

// Takes minutes: build/play/match_tests --gtest_also_run_disabled_tests --gtest_filter=*ArenaSeason*/Rooftop_crown
TEST_P(ArenaSeasonTest, DISABLED_TwentyMatches) {
  using enum Difficulty;
  constexpr Difficulty kPairs[][2] = {{Medium, Medium}, {Hard, Hard}, {Hard, Medium}, {Easy, Easy}, {Medium, Hard}};
  Deaths deaths;
  for (int seed = 1; seed <= 20; ++seed) {
    SCOPED_TRACE(seed);
    ArenaMatch game;
    std::tie(game.arena, game.mode) = GetParam();
    if (game.mode == "brawl")
      game.Begin(seed, kPairs[seed % 5][0], kPairs[seed % 5][1]);
    else  // only hard bots go after a crown's wearer or raid a pen: fixed sides would tell nothing of a real match
      game.Begin(seed, std::nullopt, std::nullopt);
    game.Count(deaths);
    game.PlayWithoutSticking(game.duration + 20);
    EXPECT_FALSE(game.IsActive());
    printf("%2d: %3.0f s, %.0f to %.0f\n", seed, game.host->In([] { return Clock::Now(); }), game.Score(Team::BLUE),
           game.Score(Team::RED));
    fflush(stdout);
  }
  printf("%d knock-outs, %d of them by traps; %d deaths: %d after a fight, %d after a trap, %d on their feet\n",
         deaths.knockOuts, deaths.byTraps, deaths.All(), deaths.afterFight, deaths.afterTrap, deaths.onFeet);
  if (auto [arena, mode] = GetParam(); mode == "brawl" && arena != "Rooftop")
    EXPECT_LT(deaths.onFeet, deaths.All() / 2) << "fists decide more than holes";
}

}  // namespace
}  // namespace game
