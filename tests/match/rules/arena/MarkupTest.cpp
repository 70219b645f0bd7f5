// What the templates tell bots keeps them alive.
#include "Works.h"
#include "match/bots/AI_VolumeTrigger.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/rules/arena/doors/SlidingDoorController.h"
#include "match/rules/arena/obstacles/DestructableObstacle.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"

namespace game {
namespace {

struct MarkupTest : Works {
  MarkupTest() { NoteDefeats(); }
};

// Both tiles of a row are destroyed, so there is no way round on the bridge. The bot has to get
// from 2 before it to 11 beyond its origin within 6 seconds.
TEST_F(MarkupTest, ABotJumpsOverAMissingRowOfTiles) {
  AI_Controller& bot = Stand("TileBridge", {1, 0, -2});
  for (const char* slab : {"TileBridge/Tile 3/Slab", "TileBridge/Tile 4/Slab"}) {
    auto& tile = The<DestructableObstacle>(slab);
    host.In([&] { tile.Destruct(); });
  }
  Run(1.3);
  EXPECT_TRUE(Travels(bot, PlaceOf("TileBridge") + Vector3(1, 0, 11), 6)) << ToJson(At(bot)).Str();
}

// Nobody steers the bot; it has to walk off by itself before it is hurt.
TEST_F(MarkupTest, ABotLeavesTheDinosaursMouth) {
  AI_Controller& bot = Stand("Dinosaur", {2, 0.1f, 0});
  Run(2.5);
  EXPECT_EQ(HealthOf(bot), HealthState::Healthy) << defeats;
}

TEST_F(MarkupTest, ABotDucksUnderTheHelicopter) {
  AI_Controller& bot = Stand("Helicopter", {0, 0, -1});
  auto& aircraft = The<NetworkPathFollower>("Helicopter/Aircraft");
  // The flight is started by hand, so the test doesn't wait for the aircraft's own schedule.
  host.In([&] { aircraft.Begin(aircraft.paths.First().Get()); });
  EXPECT_TRUE(RunUntil([&] { return bool(bot.hero->Movement->headbutting->dive); }, 8));
  const Vector3 start = At(bot);
  Run(5);
  // Measured from where the dive began: the bot may shift a little but must not run away instead
  // of ducking.
  EXPECT_LT(Distance(At(bot), start), 1.5f);
}

TEST_F(MarkupTest, ABotGoesThroughAnOpenGateAndRoundAClosedOne) {
  AI_Controller& bot = Stand("Gate", {0, 0, -3});
  EXPECT_TRUE(Travels(bot, PlaceOf("Gate") + Vector3(0, 0, 3), 2.5));
  auto& door = The<SlidingDoorController>("Gate/Door");
  host.In([&] { door.Close(); });
  // The door needs a moment to close before the bot chooses its way.
  Run(1);
  // The straight way is 6 long, as before, but the limit is 5 seconds instead of 2.5, which leaves
  // time for the detour.
  EXPECT_TRUE(Travels(bot, PlaceOf("Gate") + Vector3(0, 0, -3), 5)) << ToJson(At(bot)).Str();
}

TEST_F(MarkupTest, ABotStepsOffTheGeyserWhichThrowsWhoStays) {
  AI_Controller& bot = Stand("Geyser");
  auto isThrown = [&] { return At(bot).y > 1.8f; };
  EXPECT_FALSE(RunUntil(isThrown, 10));
  EXPECT_GT(Distance(At(bot), PlaceOf("Geyser")), 1.1f);

  // The counterpart: with the warning trigger off, a second bot stays and is thrown. This proves
  // that the geyser does erupt within such a time and that the trigger is what moved the first
  // bot.
  The<AI_VolumeTrigger>("Geyser").SetEnabled(false);
  AI_Controller& unwarned = Stand("Geyser");
  EXPECT_TRUE(RunUntil([&] { return At(unwarned).y > 1.8f; }, 9));
}

}  // namespace
}  // namespace game
