/*
 * Feeds knock-outs and match results to the directors by raising the game's events directly, then
 * reads back the rates, buckets, scenarios and bot settings that follow. Most tests switch the
 * directors on first and start the match afterwards, and what has to be there when the match
 * starts is set between the two calls. The tests of the histories also look at their file on disk,
 * and two of them start a second game on what the first one left behind.
 */
#include "DirectedMatch.h"
#include "match/rules/MatchResult.h"
#include "online/GameEvents.h"

namespace game {
namespace {

using Attacks = AttackEventsHistory;
using Matches = MatchEventsHistory;
using Result = Matches::MatchResult;

// Raises the event alone: no blow is struck and no health changes, so hundreds of knock-outs can
// follow each other within one frame.
void KnockOut(Ref<PlayerData> aggressor, Ref<PlayerData> victim, int times = 1) {
  while (times-- > 0) ModeEventsBase::OnPlayerKnockedOut->Raise({aggressor, victim});
}
// The winner is a team's number, 0 for a draw, or a player's net id in a solo match.
void Finish(uint32_t winnerId, GameplayType type = GameplayType::Team) {
  MatchResultMessage result;
  result.gameplayType = type;
  result.winnerId = winnerId;
  result.rewards.Add({.playerId = "ann"});
  GameEvents::OnMatchResultReceived->Raise(&result);
}
// Goes straight into the list, past the event, so the counters of started, won and lost matches
// stay as they are.
void Remember(Result result, int times, GameplayMode mode = GameplayMode::Brawl) {
  while (times-- > 0) Matches::FinishedTeamMatches->Value.Add({.result = result, .mode = mode});
}
// The index of the first bucket that holds the bot's present settings, or -1 if none does.
int BucketOf(const AI_Controller& bot) {
  const auto& buckets = DifficultyManager::Inst()->ModeSettings()->difficultyBuckets;
  for (int i = 0; i < buckets.Count(); ++i)
    if (buckets[i].settings.Contains(bot.settings)) return i;
  return -1;
}

struct HistoriesTest : DirectedMatch {};

TEST_F(HistoriesTest, RatesLeanTowardsOneWhileLittleIsKnown) {
  SwitchOn();
  StartMatch();
  host->In([] {
    Ref<PlayerData> enemy = Bot(false).player;
    EXPECT_EQ(Attacks::GetAIKnockOutRate(30), 1);
    // Neither a knock-out without an aggressor nor one between two bots is counted. That leaves
    // Ann's own and the ten that follow: 11.
    KnockOut(nullptr, Ann());
    KnockOut(enemy, Bot(true).player);
    KnockOut(Ann(), Ann());  // counted, but no bot had a part in it
    KnockOut(Ann(), enemy, 10);
    EXPECT_EQ(Attacks::TotalAttackEventCount, 11);
    // What is missing from the 30 is added to both sides: 10 won and 0 lost leave 20 open, so (10
    // + 20) / (0 + 20) = 1.5.
    EXPECT_EQ(Attacks::GetAIKnockOutRate(30), 1.5f);
    // The last 10 are all hers, which leaves nothing to add and nothing to divide by, so the rate
    // stops at its upper limit.
    EXPECT_EQ(Attacks::GetAIKnockOutRate(10), 100);
    EXPECT_EQ(Attacks::GetAIKillRate(30), 1);
    KnockOut(enemy, Ann(), 541);
    // The last 30 were all lost, and 0 / 30 is raised to the lower limit.
    EXPECT_EQ(Attacks::GetAIKnockOutRate(30), 0.01f);
    // 11 + 541 = 552 were counted, but the list is kept from growing without end.
    EXPECT_EQ(Attacks::AttackEvents->Value.GetOrAdd("ko_events").Count(), 502);

    Finish(Ann()->TeamID());
    Finish(Ann()->TeamID());
    Finish(0);
    Finish(enemy->TeamID());
    Finish(Ann()->NetId(), GameplayType::Solo);
    EXPECT_EQ(Matches::MatchesStarted, 1);
    // Two wins, a draw and a loss. The solo match is left out.
    EXPECT_EQ(Matches::MatchesFinished, 4);
    EXPECT_EQ(Matches::MatchesWon, 2);
    EXPECT_EQ(Matches::MatchesLost, 1);
    // A draw decides nothing, so 2 wins and 1 loss leave 12 of the 15 open: (2 + 12) / (1 + 12).
    EXPECT_FLOAT_EQ(Matches::GetWinRate(15), 14.f / 13);
    // The last two are a draw and a loss, which leave 1 open: (0 + 1) / (1 + 1).
    EXPECT_FLOAT_EQ(Matches::GetWinRate(2, GameplayMode::Brawl), 0.5f);
    EXPECT_EQ(Matches::GetWinRate(15, GameplayMode::Crown), 1);
  });
}

TEST_F(HistoriesTest, AGameKilledOnTheResultScreenKnowsTheResult) {
  ScratchFolder folder;
  std::filesystem::create_directories(folder.path / "phone");
  SwitchOn(folder.path / "phone");
  StartMatch();
  host->In([] {
    KnockOut(Ann(), Bot(false).player, 10);
    Finish(Ann()->TeamID());
  });
  Frame();
  // Copied while the first game still runs, so the second one finds just what had reached the disk
  // one frame after the result.
  std::filesystem::copy(folder.path / "phone", folder.path / "killed");

  DirectedMatch next;
  next.SwitchOn(folder.path / "killed");
  next.host->In([] {
    // The text on disk is encrypted, so the scene's name can't be found in it.
    EXPECT_EQ(Files::ReadText("t_mtch_evnts.ejs").Str().find("Rooftop"), std::string::npos);
    Matches::Load();
    Remember(Result::Lost, 1);  // while the file is read
  });
  next.StartMatch();
  next.host->In([] {
    // The entry from the file comes first, and the one added during the reading is kept behind it.
    // Its scene is null because Remember sets none.
    EXPECT_EQ(ToJson(Matches::FinishedTeamMatches->Value),
              R"([{"result":0,"mode":0,"sceneId":"Rooftop"},{"result":2,"mode":0,"sceneId":null}])");
    EXPECT_EQ(Matches::MatchesWon, 1);
    EXPECT_EQ(Attacks::GetAIKnockOutRate(30), 1.5f);
  });
  // The fixture outlives the local folder, so its peers have to go while that folder is still
  // there.
  peers.clear();
}

// As when the disk is full: the player makes room, and the game starts once more.
TEST_F(HistoriesTest, WhatFoundNoRoomIsKnownToTheNextGame) {
  ScratchFolder folder;
  const std::filesystem::path file = folder.path / "t_mtch_evnts.ejs";
  SwitchOn(folder.path);
  StartMatch();
  // A folder that bears the file's name, and isn't empty, makes each attempt to write the file
  // fail.
  std::filesystem::create_directories(file / "in the way");
  host->ExpectLine("t_mtch_evnts.ejs");
  host->In([] { Finish(Ann()->TeamID()); });
  Frame();
  peers.clear();
  std::filesystem::remove_all(file);

  DirectedMatch next;
  next.SwitchOn(folder.path);
  next.StartMatch();
  next.host->In([] {
    EXPECT_EQ(Matches::FinishedTeamMatches->Value.Count(), 1);
    Finish(0);
  });
  next.Frame();
  // Once the file can be written again, nothing may be left under its name in the preferences.
  next.host->In([] { EXPECT_FALSE(Preferences::Has("t_mtch_evnts.ejs")); });
  EXPECT_TRUE(exists(file));
}

TEST_F(HistoriesTest, AFileThatCannotBeReadIsPutAside) {
  SwitchOn();
  // It decrypts well but breaks off in the middle of the JSON, so it's the parser that has to
  // cope.
  host->In([] { Files::WriteText("t_mtch_evnts.ejs", SecurePlayerPrefs::Encrypt("[{\"result\":").Str()); });
  host->ExpectLine("t_mtch_evnts.ejs");
  StartMatch();
  host->In([] {
    // Damaged data must not keep the history from becoming ready, or it would take in no further
    // results.
    EXPECT_TRUE(*Matches::IsReady);
    Finish(0);
    EXPECT_EQ(SecurePlayerPrefs::Decrypt(Files::ReadText("t_mtch_evnts.ejs.damaged")), "[{\"result\":");
  });
}

struct DirectorsTest : DirectedMatch {};

TEST_F(DirectorsTest, TheBucketFollowsThePlayerStepByStep) {
  SwitchOn();
  // Too high for the three buckets here, so it has to end up at the last one, 2.
  host->In([] { DifficultyManager::BucketIndex.SetValue(7); });  // of a mode with more
  StartMatch();
  host->In([] {
    AI_Controller& enemy = Bot(false);
    EXPECT_EQ(BucketOf(enemy), 2);
    KnockOut(enemy.player, Ann(), 1);  // the first check is due at once, and finds too little
    KnockOut(enemy.player, Ann(), 29);
    EXPECT_EQ(BucketOf(enemy), 2);
    // The first check came at knock-out 1 and the next is due 30 later, at 31. The 30 before this
    // one therefore change nothing.
    KnockOut(enemy.player, Ann(), 1);
    EXPECT_EQ(BucketOf(enemy), 1);
    KnockOut(enemy.player, Ann(), 60);
    EXPECT_EQ(BucketOf(enemy), 0);
    // 1 + 29 + 1 + 60 = 91.
    EXPECT_EQ(DifficultyManager::LastDifficultyBucketChange, 91);
    KnockOut(Ann(), enemy.player, 30);
    EXPECT_EQ(BucketOf(enemy), 1);
    EXPECT_EQ(DifficultyManager::BucketIndex, 1);
  });
}

struct TrophiesTest : DirectedMatch {
  void Adapt(GameModeSettings& rules) override {
    DirectedMatch::Adapt(rules);
    // The numbers of both entries differ, so a max of 2 can come from the second one alone.
    rules.targetDifficultyCoefficients = {{0, 5, 6}, {100, 1, 2}};
  }
};

// From the second match of an evening on the history is known before it begins.
TEST_F(TrophiesTest, DecideWhatIsExpectedOfThePlayerInEachMatch) {
  SwitchOn();
  // Stands for a history that was read during an earlier match.
  host->In([] { *Attacks::IsReady = true; });
  StartMatch();
  host->In([] { EXPECT_EQ(DifficultyManager::Inst()->TargetDifficultyCoefficient().max, 2); });
}

TEST_F(DirectorsTest, ADedicatedHostIsNeutral) {
  Begin(1);
  Run(0.1);
  host->In([] {
    // Without a player of its own the host creates no histories, the bots stay in the middle
    // bucket and the index stays unset.
    EXPECT_FALSE(Attacks::HasInstanceCheck() || Matches::HasInstanceCheck());
    for (AI_Controller& bot : *AI_Controller::Spawned) EXPECT_EQ(BucketOf(bot), 1);
    EXPECT_EQ(DifficultyManager::BucketIndex, -1);
    Ref<MatchScenarioManager> director = MatchScenarioManager::Inst();
    EXPECT_TRUE(director->Provider().equalPlay.Contains(director->Scenario()));
  });
}

TEST_F(DirectorsTest, TheScenarioGoesAgainstTheRecord) {
  SwitchOn();
  StartMatch();
  host->In([] {
    MatchScenarioManager& director = *MatchScenarioManager::Inst();
    // Picks 200 times and counts how often the scenario was of the given kind.
    auto picksFrom = [&](const List<Shared<MatchScenario>>& kind) {
      int times = 0;
      for (int i = 0; i < 200; ++i) director.PickMatchScenario(), times += kind.Contains(director.Scenario());
      return times;
    };
    const MatchScenarioProvider& all = director.Provider();
    EXPECT_TRUE(all.win.Contains(director.Scenario())) << "picked once the history was read";
    Remember(Result::Won, 15);
    EXPECT_EQ(picksFrom(all.win), 200) << "a newcomer";
    // Past the first steps she is no newcomer any more, and her record starts to count.
    FirstSteps::Index.SetValue(99);
    // Losses in another mode don't touch the record of this one, which is still 15 wins.
    Remember(Result::Lost, 15, GameplayMode::Crown);
    EXPECT_EQ(picksFrom(all.lose), 200);
    // The last 15 are now 10 wins and 5 losses. Of 200 picks about 40 in a hundred should be equal
    // play and 30 in a hundred losing.
    Remember(Result::Lost, 5);  // 10 to 5 lies in the band of few trophies
    EXPECT_NEAR(picksFrom(all.equalPlay), 80, 25);
    EXPECT_NEAR(picksFrom(all.lose), 60, 25);
    Remember(Result::Lost, 5);
    EXPECT_EQ(picksFrom(all.win), 200);
  });
}

TEST_F(DirectorsTest, BotsPlayAsTheTimelineAndTheScoresAsk) {
  SwitchOn();
  StartMatch();
  auto expect = [&](float annsScore, Difficulty teammate, Difficulty enemy) {
    host->In([&] { Ann()->SetScore(annsScore); });
    Run(3.1);
    host->In([&] {
      EXPECT_EQ(Bot(true).settings->difficulty, teammate) << annsScore;
      EXPECT_EQ(Bot(false).settings->difficulty, enemy) << annsScore;
    });
  };
  host->In([] {
    // The bots stand still, so Ann's score alone makes the lead.
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.disableUntil = 1000;
    auto scenario = Shared<MatchScenario>::Make();
    scenario->timeline = {{MatchObjective::TeammatesPlayBetter, 0.5f}, {MatchObjective::TeammatesDominate, 1}};
    MatchScenarioManager::Inst()->scenarioProvider->objectiveInfos = {
        {MatchObjective::TeammatesPlayBetter, {2, 5}, {-5, -2}},
        {MatchObjective::TeammatesDominate, {7, 12}, {-12, -7}}};
    MatchScenarioManager::Inst()->SetScenario(scenario);
  });
  // A lead of 0 is below the 2 to 5 asked for, so the mates get stronger and the enemies weaker.
  expect(0, Difficulty::Hard, Difficulty::Easy);
  // 9 is above 5, so it turns round. In the second half 10 lies within 7 to 12, and both sides
  // play alike.
  expect(9, Difficulty::Easy, Difficulty::Hard);
  expect(10, Difficulty::Medium, Difficulty::Medium);  // half the way to the end: the next objective
}

// Strong mates and weak foes from the kick-off would win matches for who doesn't play.
TEST_F(DirectorsTest, BeforeTheFirstGoalNobodyWinsItForThePlayer) {
  mode = "football", arena = "SoccerYard";
  SwitchOn();
  StartMatch();
  host->In([] {
    for (const MatchObjectiveInfo& info : MatchScenarioManager::Inst()->Provider().objectiveInfos) {
      // At 0:0 a minimum above 0 would already call for stronger mates, and an enemy maximum below
      // 0 for weaker foes.
      EXPECT_LE(info.teammateScoreDelta.min, 0) << EnumText(info.objective);
      EXPECT_GE(info.enemyScoreDelta.max, 0) << EnumText(info.objective);
    }
  });
}

}  // namespace
}  // namespace game
