/*
 * Plays football with bots and checks how they share the roles, that they shoot, save and score,
 * and what they do when a player has left. FootballMatch builds on BotMatch: Kick sets up and
 * starts the match, then listens to the football events, and Play fills both the football counts
 * and the general deeds. A season of twenty matches per field is switched off by default and
 * prints a line for each match.
 */
#include "BotMatch.h"
#include "foundation/core/Tools.h"
#include "match/bots/football/AI_FootballBehaviour.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballFieldManager.h"
#include "match/rules/modes/football/FootballModeManager.h"

namespace game {
namespace {

struct FootballMatch : BotMatch {
  std::map<FootballEventType, int> counts;
  int assists = 0, possessions = 0, lucky = 0;  // the last: goals that the scorer didn't shoot

  void TestBody() override {}

  // The mode, arena and duration are stored before Begin, which starts the match with them. The
  // listeners come after it, because only Begin creates the host in whose world they are added.
  void Kick(const Text& field, uint64_t seed, Difficulty blue, Difficulty red) {
    mode = "football", arena = field, duration = 180;
    Begin(seed, blue, red);
    host->In([&] {
      FootballModeEvents::OnFootbalEvent->Add([this](FootballEventType type, Ref<PlayerData>) { ++counts[type]; });
      FootballModeEvents::OnBallOwnerChanged->Add(
          [this](Ref<PlayerData>, Ref<PlayerData> owner) { possessions += bool(owner); });
      BallControllerEvents::OnEvent->Add([this](BallController* ball, const IFootballEventRecord* record) {
        auto* goal = dynamic_cast<const FootballGoalEvent*>(record);
        if (!goal) return;
        const IFootballEventRecord* shot = ball->events.GetLastEvent(kAnyShot, 4);
        assists += goal->assistControllerId != 0;
        // A goal is lucky if no recent shot is found, or if the last one came from somebody other
        // than the scorer.
        lucky += !shot || shot->ActorId() != goal->controllerId;
      });
    });
  }

  void ExpectNobodyStuck() {
    for (const auto& [id, own] : deeds) EXPECT_LT(own.stuck, 3) << id.Str();
  }
};

using BotFootballTest = FootballMatch;

TEST_F(BotFootballTest, OneGoesForTheBallOneGuardsAndOneFights) {
  Kick("SoccerYard", 1, Difficulty::Hard, Difficulty::Hard);
  host->In([] {
    // Random actions would take bots out of their roles at the moment when these are checked.
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.settings->randomActionChance = 0;
  });
  Play(6.2);
  host->In([] {
    std::multiset<std::string> roles;
    for (AI_Controller& bot : *AI_Controller::Spawned) {
      if (bot.player->IsIgnored()) continue;  // a clone
      auto& mind = static_cast<AI_FootballBehaviour&>(*bot.Behaviour);
      const bool isKeeper =
          FootballModeManager::Instance()->GoalkeeperOf(bot.player->TeamID()) == bot.player->ControllerID();
      // Checked in both directions: the keeper guards the goal, and nobody else does.
      EXPECT_EQ(mind.State() == &mind.protectGoalpost, isKeeper);
      // Whatever is neither ball nor fight is counted as goal; the check above makes sure that
      // this is true.
      roles.insert(mind.State() == &mind.takeTheBall ? "ball" : mind.State() == &mind.attackEnemy ? "fight" : "goal");
    }
    // Two teams of three are counted together, hence two of each role.
    EXPECT_EQ(roles, (std::multiset<std::string>{"ball", "ball", "fight", "fight", "goal", "goal"}));
  });
}

TEST_F(BotFootballTest, TheyShootSaveAndScore) {
  Kick("GymFootball", 1, Difficulty::Hard, Difficulty::Hard);
  Play(60);
  EXPECT_GT(counts[FootballEventType::Shoot], 5);
  EXPECT_GT(counts[FootballEventType::GoalInterception], 0);
  EXPECT_GT(counts[FootballEventType::Goal], 0);
  // Each goal must have given exactly one point to one player, or the sums would differ.
  EXPECT_EQ(counts[FootballEventType::Goal], Sum(&Deeds::score));
  ExpectNobodyStuck();
}

TEST_F(BotFootballTest, WhereSomebodyHasLeftTheOthersGoForTheBall) {
  Kick("SoccerYard", 1, Difficulty::Medium, Difficulty::Medium);
  Peer& client = Join("ann");
  Play(6);
  // She leaves in the middle of the match. Her record and her hero are still there, since both are
  // used below.
  client.In([&] { client.manager->StopClient(); });
  Play(0.5);
  host->In([] {
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.settings->randomActionChance = 0;
    const Vector3 left = PlayerData::FindById("ann")->Character()->Hero()->Body->Pelvis.Position();
    // The ball is put right beside the hero she left behind, where she would be the likeliest to
    // own it. Only then is the kick-off raised.
    BallController::Inst()->rigid->GetTransform()->SetPosition(left + Vector3(0.4f, -0.2f, 0));
    FootballFieldManager::OnKickOff->Raise();
  });
  Play(0.5);
  host->In([] {
    const PlayerData& ann = *PlayerData::FindById("ann");
    EXPECT_NE(FootballModeManager::Instance()->BallOwnerControllerId(), ann.ControllerID()) << "she isn't there";
    EXPECT_TRUE(Tools::Exists(*AI_Controller::Spawned, [&](const AI_Controller& bot) {
      // The cast and the null check pass over bots without a football behaviour. One teammate of
      // hers who goes for the ball is enough.
      auto* mind = dynamic_cast<AI_FootballBehaviour*>(bot.Behaviour.get());
      return bot.player->TeamID() == ann.TeamID() && mind && mind->State() == &mind->takeTheBall;
    }));
  });
}

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*FootballSeason*
void PlaySeason(const Text& field) {
  using enum Difficulty;
  using enum FootballEventType;
  // The remainder of 5 picks the pair, so each is played four times in twenty matches. Seed 1 is
  // Hard against Hard, and seed 5 is Medium against Medium.
  constexpr Difficulty kPairs[][2] = {{Medium, Medium}, {Hard, Hard}, {Hard, Easy}, {Easy, Medium}, {Medium, Hard}};
  int lively = 0;
  for (int seed = 1; seed <= 20; ++seed) {
    FootballMatch game;
    const auto [blue, red] = kPairs[seed % 5];
    game.Kick(field, seed, blue, red);
    // Longer than the 180 seconds set by Kick, so a match that is still active afterwards has
    // failed to end.
    game.Play(200);
    EXPECT_FALSE(game.IsActive()) << seed;
    game.ExpectNobodyStuck();
    // A match with two goals or more is lively, and 15 of the 20 have to be.
    lively += game.counts[Goal] >= 2;
    printf(
        "%2d: %3.0f s, %6s %.0f:%.0f %-6s; %d shots, %d passes, %d saves, %d possessions, %d assists, %d lucky, %.0f "
        "knock-outs\n",
        seed, game.host->In([] { return Clock::Now(); }), EnumText(blue).data(), game.Score(Team::BLUE),
        game.Score(Team::RED), EnumText(red).data(), game.counts[Shoot], game.counts[Pass],
        game.counts[GoalInterception], game.possessions, game.assists, game.lucky,
        game.Sum(&BotMatch::Deeds::knockedOut));
    // Shows each result at once, even when the output is buffered because it goes to a file.
    fflush(stdout);
  }
  EXPECT_GE(lively, 15);
}
TEST(FootballSeasonTest, DISABLED_Yard) { PlaySeason("SoccerYard"); }
TEST(FootballSeasonTest, DISABLED_Gym) { PlaySeason("GymFootball"); }

}  // namespace
}  // namespace game
