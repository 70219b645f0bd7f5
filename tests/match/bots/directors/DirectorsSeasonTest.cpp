/*
 * Plays whole matches between bots and checks, from the final scores and the difficulty bucket,
 * that the directors steer them as intended. Season lets a bot's mind play Ann's hero at a chosen
 * skill, and its Play runs the match to the end and returns her team's lead. Results differ from
 * seed to seed, so the tests ask for a share of the matches, or for a drift over several of them.
 */
#include "DirectedMatch.h"

// Each takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=DirectorsSeasonTest.*

namespace game {
namespace {

// The order counts: Play uses the value as an index, so Fair takes settings 1 of bucket 1.
enum class Skill { Weak, Fair, Strong };

// Ann is played by a bot's mind, which the directors can't change.
struct Season : DirectedMatch {
  float Play(Skill skill) {  // her team's lead
    AI_Controller* mind = nullptr;
    Shared<AI_Settings> settings;
    host->In([&] {
      const auto& buckets = DifficultyManager::Inst()->ModeSettings()->difficultyBuckets;
      settings = buckets[int(skill)].settings[int(skill)];
      Ann()->AttackMultipliers.Set("skill", skill == Skill::Weak ? 0.2f : skill == Skill::Strong ? 3 : 1);
      if (skill == Skill::Weak) {  // she runs into every fist
        settings = buckets[2].settings[2];
        Ann()->SetHitpoints(Ann()->Hitpoints() / 4);
        Ann()->Character()->SetHealth(Ann()->Hitpoints());
      }
      mind = Ann()->GetObject()->AddComponent<AI_Controller>();
      NetworkCharacter::OnSpawned->Raise(Ann()->Character().Get());
    });
    // Written anew before each frame, so settings that a director gives her in between don't last.
    for (; IsActive(); Frame()) mind->settings = settings;
    return host->In([] {
      uint8_t own = Ann()->TeamID();
      // Both team numbers added, less her own, give the other team's number.
      return Teams::GetTeam(own)->GetTotalScore() - Teams::GetTeam(Team::BLUE + Team::RED - own)->GetTotalScore();
    });
  }
};

TEST(DirectorsSeasonTest, DISABLED_BotsGetEasierForTheWeakAndHarderForTheStrong) {
  for (Skill skill : {Skill::Weak, Skill::Strong}) {
    // All matches of one skill share this folder, so the history grows until the bucket leaves the
    // middle one.
    ScratchFolder phone;
    int bucket = 1;
    for (int seed = 1; seed <= 10 && bucket == 1; ++seed) {
      Season match;
      match.SwitchOn(phone.path, seed);
      match.StartMatch();
      float lead = match.Play(skill);
      match.host->In([&] {
        bucket = DifficultyManager::BucketIndex;
        printf("skill %d, match %d: lead %g, %d events, rate %.2f, bucket %d\n", int(skill), seed, lead,
               AttackEventsHistory::TotalAttackEventCount.Value(), AttackEventsHistory::GetAIKnockOutRate(30), bucket);
      });
    }
    EXPECT_EQ(bucket, skill == Skill::Weak ? 0 : 2);
  }
}

TEST(DirectorsSeasonTest, DISABLED_ScenariosDecideWhoWins) {
  constexpr int kMatches = 6;
  for (bool shallWin : {true, false}) {
    int asPlanned = 0;
    for (int seed = 1; seed <= kMatches; ++seed) {
      Season match;
      match.SwitchOn({}, seed);
      match.StartMatch();
      match.host->In([&] {
        const MatchScenarioProvider& all = MatchScenarioManager::Inst()->Provider();
        MatchScenarioManager::Inst()->SetScenario((shallWin ? all.win : all.lose)[seed % 2]);
      });
      float lead = match.Play(Skill::Fair);
      printf("%s, match %d: lead %g\n", shallWin ? "winning" : "losing", seed, lead);
      asPlanned += shallWin ? lead > 0 : lead < 0;
    }
    // At least 4 of 6 must go as planned, as 4 * 3 = 12. A draw counts as a miss.
    EXPECT_GE(asPlanned * 3, kMatches * 2);
  }
}

TEST(DirectorsSeasonTest, DISABLED_TheHarderSideWins) {
  constexpr int kMatches = 9;
  for (auto [harder, easier] :
       {std::pair(Difficulty::Hard, Difficulty::Medium), {Difficulty::Medium, Difficulty::Easy}}) {
    int wins = 0;
    for (int seed = 1; seed <= kMatches; ++seed) {
      DirectedMatch match;
      // The harder side is blue in 5 matches and red in 4, so an advantage of one colour can't
      // decide the outcome.
      bool isBlue = seed % 2;
      match.Begin(seed, isBlue ? harder : easier, isBlue ? easier : harder);
      match.Play(140);
      float lead = (match.Score(Team::BLUE) - match.Score(Team::RED)) * (isBlue ? 1 : -1);
      printf("%s, match %d: lead %g\n", EnumText(harder).data(), seed, lead);
      wins += lead > 0;
    }
    EXPECT_GE(wins * 3, kMatches * 2);
  }
}

}  // namespace
}  // namespace game
