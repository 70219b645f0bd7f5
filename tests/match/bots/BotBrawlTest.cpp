/*
 * Lets six bots fight whole brawls and judges them by the deeds that BotMatch collects: each must
 * walk, hit and not stay stuck. One short match runs with the other tests. A season of twenty,
 * switched off by default, plays the difficulties against each other and expects the harder ones
 * to knock out more per match.
 */
#include "BotMatch.h"

namespace game {
namespace {

struct BotBrawlTest : BotMatch {};

TEST_F(BotBrawlTest, BotsBrawlToTheEnd) {
  // Has to be set before Begin, which starts the match. Play is given 60 seconds, more than these
  // 45, so the match must end by its own clock.
  duration = 45;
  Begin(1);
  Play(60);
  EXPECT_FALSE(IsActive());
  for (const auto& [id, own] : deeds) {
    EXPECT_GT(own.walked, 30) << id.Str();
    EXPECT_GT(own.hits, 0) << id.Str();
    EXPECT_LT(own.stuck, 3) << id.Str();
  }
  EXPECT_GT(Sum(&Deeds::knockedOut), 0);
}

// The empty body makes the fixture a class that can be created by hand, so one test can play many
// matches, each in a new world.
struct Game : BotMatch {
  void TestBody() override {}
};

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*TwentyMatches
TEST(BotSeasonTest, DISABLED_TwentyMatches) {
  constexpr Difficulty kPairs[][2] = {{Difficulty::Hard, Difficulty::Easy},
                                      {Difficulty::Medium, Difficulty::Easy},
                                      {Difficulty::Hard, Difficulty::Medium}};
  struct Record {
    int matches = 0, wins = 0;
    double knockOuts = 0;
  } records[3];
  BotMatch::Deeds all;
  for (int seed = 1; seed <= 20; ++seed) {
    Game game;
    // The seed picks the pair by its remainder of 3 and the sides by its parity. Seed 1 gives blue
    // Easy and red Medium; seed 4 gives the same pair with the sides swapped.
    const Difficulty sides[] = {kPairs[seed % 3][seed % 2], kPairs[seed % 3][1 - seed % 2]};
    game.Begin(seed, sides[0], sides[1]);
    game.Play(140);
    EXPECT_FALSE(game.IsActive()) << seed;

    const float scores[] = {game.Score(Team::BLUE), game.Score(Team::RED)};
    printf("%2d: %s %g, %s %g\n", seed, EnumText(sides[0]).data(), scores[0], EnumText(sides[1]).data(), scores[1]);
    for (int side : {0, 1}) {
      Record& record = records[int(sides[side])];
      ++record.matches;
      // A draw is a win for neither side.
      record.wins += scores[side] > scores[1 - side] ? 1 : 0;
    }
    for (const auto& [id, own] : game.deeds) {
      EXPECT_GT(own.walked, 60) << seed << " " << id.Str();
      EXPECT_GT(own.hits, 0) << seed << " " << id.Str();
      EXPECT_LT(own.stuck, 3) << seed << " " << id.Str();
      // The team's distance from BLUE is the index into sides, so RED has to follow BLUE directly.
      records[int(sides[own.team - Team::BLUE])].knockOuts += own.knockOuts;
      all.revived += own.revived;
      all.carried += own.carried;
      all.died += own.died;
    }
  }
  printf("%d revived, %d died, carried for %.0f s\n", all.revived, all.died, all.carried);
  EXPECT_GT(all.revived, 20);
  EXPECT_GT(all.carried, 60);
  EXPECT_GT(all.died, 20);
  for (const Record& record : records)
    printf("%s: %d matches, %d wins, %.0f knocked out\n", EnumText(Difficulty(&record - records)).data(),
           record.matches, record.wins, record.knockOuts);
  // Knock-outs are compared per match because the seeds 1 to 20 give Medium 14 matches, but Easy
  // and Hard 13 each.
  for (int i : {0, 1})
    EXPECT_LT(records[i].knockOuts / records[i].matches, records[i + 1].knockOuts / records[i + 1].matches);
}

}  // namespace
}  // namespace game
