#include "BotMatch.h"

namespace game {
namespace {

struct BotBrawlTest : BotMatch {};

TEST_F(BotBrawlTest, BotsBrawlToTheEnd) {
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

struct Game : BotMatch {
  void TestBody() override {}
};

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*TwentyMatches
TEST(BotSeasonTest, DISABLED_TwentyMatches) {
  constexpr Difficulty kPairs[][2] = {{Difficulty::Hard, Difficulty::Easy},
                                      {Difficulty::Medium, Difficulty::Easy},
                                      {Difficulty::Hard, Difficulty::Medium}};
  float points[3] = {};
  int wins[3] = {};
  for (int seed = 1; seed <= 20; ++seed) {
    Difficulty blue = kPairs[seed % 3][seed % 2], red = kPairs[seed % 3][1 - seed % 2];
    Game game;
    game.Begin(seed, blue, red);
    game.Play(140);
    EXPECT_FALSE(game.IsActive()) << seed;
    float blueScore = game.Score(Team::BLUE), redScore = game.Score(Team::RED);
    points[int(blue)] += blueScore, points[int(red)] += redScore;
    if (blueScore != redScore) ++wins[int(blueScore > redScore ? blue : red)];
    printf("%2d: %s %g, %s %g;", seed, EnumText(blue).data(), blueScore, EnumText(red).data(), redScore);
    for (auto [name, member] :
         {std::pair("knocked out", &BotMatch::Deeds::knockedOut), std::pair("revived", &BotMatch::Deeds::revived),
          std::pair("died", &BotMatch::Deeds::died)})
      printf(" %s %g", name, game.Sum(member));
    printf(" carried %.0f s\n", game.Sum(&BotMatch::Deeds::carried));
    for (const auto& [id, own] : game.deeds) {
      EXPECT_GT(own.walked, 60) << seed << " " << id.Str();
      EXPECT_GT(own.hits, 0) << seed << " " << id.Str();
      EXPECT_LT(own.stuck, 3) << seed << " " << id.Str();
    }
    for (auto member : {&BotMatch::Deeds::knockedOut, &BotMatch::Deeds::revived, &BotMatch::Deeds::died})
      EXPECT_GT(game.Sum(member), 0) << seed;
    EXPECT_GT(game.Sum(&BotMatch::Deeds::carried), 0) << seed;
  }
  printf("points %g %g %g wins %d %d %d\n", points[0], points[1], points[2], wins[0], wins[1], wins[2]);
  EXPECT_LT(points[0], points[1]);
  EXPECT_LT(points[1], points[2]);
}

}  // namespace
}  // namespace game
