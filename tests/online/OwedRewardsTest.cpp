/*
 * Sends match rewards from the game to a local backend through lost answers, broken lines and
 * refusals, and checks that they are paid once. The inventory at the backend is the measure, and
 * the game's own coins have to agree with it. Rewards that are still owed when the game quits have
 * to be paid after the next launch.
 */
#include "online/OwedRewards.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Economy.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

struct OwedRewardsTest : OnlineTest {
  OwedRewardsTest() {
    Backend().Transact("a hero", [&] {
      tessel::Belongings::Give(AtBackend(), {"h_panda", 1});
      return true;
    });
    kim.Quit();
    kim.Launch();
    Settle();
  }
  UserInventoryModel& AtBackend() { return *Backend().users.Find(kim.id)->inventory; }
  void Earn(int trophies) {
    kim.In([=] { OwedRewards::Inst()->Add({.heroId = "h_panda", .trophies = trophies, .rewardCoins = 5}); });
  }

  OnlinePlayer& kim = AddPlayer("Kim");
};

TEST_F(OwedRewardsTest, WithoutAnAnswerItIsSentAgainOnlyIfItDidNotArrive) {
  int coins = AtBackend().currency["CO"];
  for (int trophies : {-1, 1})  // a loss at none leaves only the coins to tell by
    for (bool arrives : {true, false}) {
      // Either the request arrives and its answer is lost, or it is held back for a second and the
      // line dropped after 0.02, before it gets there.
      Backend().trouble = {.delay = arrives ? 0.0 : 1, .lost = arrives};
      Earn(trophies);
      Run(0.02);
      Backend().trouble = {};
      if (!arrives) kim.DropLine();
      kim.ExpectLine("[408]");
      Run(18);
      EXPECT_EQ(AtBackend().currency["CO"], coins += 5) << trophies << arrives;
      EXPECT_EQ(kim->Inventory->Coins.Value, coins);
    }
  // A loss at 0 trophies stays at 0, so the two losses add nothing and the two wins make 2.
  EXPECT_EQ(tessel::Belongings::Trophies(AtBackend()), 2);
}

TEST_F(OwedRewardsTest, RefusedOnesOutlastTheGameAndAreComplainedOfOnce) {
  Backend().trouble.refused = 1;
  kim.ExpectLine("Refused");
  Earn(3);
  Earn(4);
  Run(11);
  kim.Quit();
  Backend().trouble = {};
  kim.Launch();
  Settle();
  EXPECT_EQ(tessel::Belongings::Trophies(AtBackend()), 7);
}

}  // namespace
}  // namespace game
