#include "PowerMatch.h"
#include "engine/graphics/LineRenderer.h"
#include "match/powers/jetpack/Jetpack.h"

namespace game {
namespace {

bool FliesOnFlames(Hero& user, Hero& opponent) {
  return user.BreastPosition().y > opponent.BreastPosition().y + 1 && user.GetInChildren<LineRenderer>()->IsEnabled();
}

INSTANTIATE_TEST_SUITE_P(Jetpack, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_grumpy_cat", .shows = FliesOnFlames, .lingers = 3}));

struct JetpackPowerTest : PowerMatch {
  float Energy() {
    return host->In([&] { return ann->Status->Energy(); });
  }
};

TEST_F(JetpackPowerTest, BurnsWhileTheThumbIsDownAndSinksForFree) {
  Begin("h_grumpy_cat", Dedicated);
  Jetpack& seen = PowerOf<Jetpack>(On(*bobsPeer, ann));
  Touch("Super", true);
  Run(0.8);
  float before = Energy();
  Run(0.25);
  EXPECT_NEAR(before - Energy(), 4, 0.3);
  EXPECT_EQ(seen.Thrust(), 1);
  EXPECT_EQ(seen.OverrideSkinVisibility(-1), ~32);

  Touch("Super", false);
  Run(1.5);
  ASSERT_TRUE(seen.Ignited());
  before = Energy();
  EXPECT_TRUE(RunUntil([&] { return !seen.Ignited(); }, 3));
  EXPECT_EQ(Energy(), before);
}

}  // namespace
}  // namespace game
