// What single arenas have made of the templates.
#include "engine/canvas/RawImage.h"
#include "engine/graphics/Material.h"
#include "engine/navigation/Navigation.h"
#include "match/HomeMatch.h"
#include "match/powers/RideMatch.h"
#include "match/presentation/decoration/AnimateUVTexture.h"
#include "match/rules/arena/Works.h"
#include "match/rules/arena/doors/SlidingDoorController.h"
#include "match/rules/arena/rides/ZiplineCarriage.h"

namespace game {
namespace {

struct HelipadTest : HomeMatch {
  HelipadTest() : HomeMatch(160, 90, "HelipadRooftop") {}
};

TEST_F(HelipadTest, LightsRunAndCloudsDrift) {
  auto offsetOf = [](const char* name) {
    return Scenes::FindObject(name)->Get<AnimateUVTextureBase>()->Material().GetTextureOffset("_MainTex");
  };
  Host();  // they move for clients only
  Run(0.5);
  // The first reading comes from an animation that already runs, so the second one measures its
  // speed and not its start.
  const Vector2 lights = offsetOf("Landing Lights"), clouds = offsetOf("Sea Of Clouds");
  Run(0.42);
  // A shift by half the texture reads as 0.5 in either direction, and also when the offset wraps,
  // as from 0.75 to 0.25. The sign therefore doesn't matter here, while the clouds below must move
  // towards greater x.
  EXPECT_NEAR(std::abs(offsetOf("Landing Lights").y - lights.y), 0.5f, 0.01f) << "two lamps of four";
  EXPECT_GT(offsetOf("Sea Of Clouds").x, clouds.x);
}

struct DesertTest : Works {
  DesertTest() : Works("JurassicDesert") {}
};

TEST_F(DesertTest, NoWayIsSoughtInTheValley) {
  Vector3 onMesh;
  // The search has to fail, so what it writes to onMesh is never read.
  EXPECT_FALSE(host.In([&] { return Navigation::Nearest({15, -5, 5}, 1, -1, onMesh); }));
}

struct CrossroadTest : Works {
  CrossroadTest() : Works("CityCrossroad") { NoteDefeats(); }
};

TEST_F(CrossroadTest, BothYardsAreGuarded) {
  // Each of the two stands in a yard of his own. Only the first is steered into his trap; the
  // second stays where the door will close.
  AI_Controller &hooked = Stand("West Tow Truck", {1.5f, 0, 0}), &crushed = Stand("East Gate");
  auto& door = The<SlidingDoorController>("East Gate/Door");
  Run(1.5);
  Steer(hooked, -1, 0);
  EXPECT_TRUE(RunUntil([&] { return !defeats.empty(); }, 3));
  EXPECT_EQ(HealthOf(hooked), HealthState::Unconscious);
  // Being knocked out isn't enough: he started near the truck and must have been taken past x = -7
  // as well.
  EXPECT_LT(At(hooked).x, -7);
  // The door is closed by hand, so the test doesn't depend on when it would close by itself.
  host.In([&] { door.Close(); });
  Run(1);
  EXPECT_EQ(HealthOf(crushed), HealthState::Dead);
}

struct ShipTest : Works {
  ShipTest() : Works("PirateShip") { NoteDefeats(); }
};

// The parameter names the place to stand at and is also the path to the handle, as in "West
// Zipline/Handle".
struct ShipZiplineTest : ShipTest, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Both, ShipZiplineTest, testing::Values("West Zipline", "East Zipline"));

TEST_P(ShipZiplineTest, LeadsToTheIslandAndBack) {
  auto& carriage = The<ZiplineCarriage>(Text(GetParam()) + "/Handle");
  AI_Controller& bot = Stand(GetParam(), {0, 0, -2});
  // A condition with a side effect: each time RunUntil asks, it steers him anew towards the
  // handle, so he follows it if it moves. The product with (1, 0, 1) drops the height, which would
  // otherwise count as distance to the handle above him.
  auto walksUp = [&] {
    const Vector3 way = (carriage.GetTransform()->Position() - At(bot)) * Vector3(1, 0, 1);
    Steer(bot, Normalized(way).x, Normalized(way).z);
    return Length(way) < 0.6f;  // his arms reach no farther
  };
  Run(2);  // a new hero doesn't aim at once
  // The first ride must end near z = 10.8, the second, taken from there, near z = 5.7.
  for (float shore : {10.8f, 5.7f}) {
    ASSERT_TRUE(RunUntil(walksUp, 2));
    Steer(bot, 0, 0);
    // Lift stays pressed from before the grip until 0.3 seconds after the ride's duration. Letting
    // go earlier would drop him on the way.
    host.In([&] { bot.hero->Input->Lift.Set(true); });
    ASSERT_TRUE(RunUntil([&] { return carriage.State() != ZiplineState::Idle; }, 9));
    Run(carriage.duration + 0.3);
    host.In([&] { bot.hero->Input->Lift.Set(false); });
    // He needs time to come down before his place is measured.
    Run(1.5);
    ASSERT_EQ(defeats, "");
    EXPECT_NEAR(At(bot).z, shore, 1.2);
    Steer(bot, At(bot).x < 0 ? 1 : -1, 0);  // a few steps off: he reaches only for what is before him
    Run(0.7);
  }
}

// The first bot is given nothing to do and stays on its raft. The second travels to the treasure
// and back to where it began, at most 10 seconds each way.
TEST_F(ShipTest, RaftsDrownWhoLingersAndBotsWaitForThem) {
  Stand("Near Raft");
  AI_Controller& bot = Stand("Deck", {0, 0, 3});
  Run(1.5);
  EXPECT_TRUE(Travels(bot, PlaceOf("Treasure"), 10));
  EXPECT_TRUE(Travels(bot, {0, 0, 3}, 10));
  // The whole text is compared, so a second defeat, such as that of the travelling bot, would fail
  // the test too.
  EXPECT_EQ(defeats, "killed 1 by nobody; ");
}

struct ShipSharkTest : RideMatch {};

TEST_F(ShipSharkTest, SwimsInTheSeaAndDrownsWithoutItsRide) {
  // The arena has to be chosen before Begin starts the match in it.
  arena = "PirateShip";
  Begin("h_shark", Bare, -5);
  Mount();
  Drive(1, 0, 0.1);
  Drive(0, -1, 1.2);
  // The deck is at height 0, so -0.9 means that the ride is in the water; z below -3 shows that it
  // has moved off as well.
  EXPECT_NEAR(PlaceOf(ann).y, -0.9, 0.03);
  EXPECT_LT(PlaceOf(ann).z, -3);
  Drive(0, 1, 1);
  EXPECT_NEAR(PlaceOf(ann).y, 0, 0.03) << "aboard again";
  Drive(0, -1, 1);
  // If the ride were lost already, the death below would prove nothing about dismounting.
  ASSERT_TRUE(IsRiding(ann));
  Dismount(1);
  EXPECT_EQ(host->In([&] { return ann->Status->HealthState(); }), HealthState::Dead);
}

struct StationTest : Works {
  StationTest() : Works("SpaceStation") { NoteDefeats(); }
};

TEST_F(StationTest, HeroesJumpHigherInTheWell) {
  auto heightOfJump = [&](AI_Controller& bot) {
    Run(1);
    host.In([&] { bot.hero->Input->Jump.Press(0.6f); });
    float highest = 0;
    // The comparison can't come true, since highest starts at 0 and only grows. RunUntil thus runs
    // its full 4 seconds and serves to take the height at each check.
    RunUntil([&] { return (highest = std::max(highest, At(bot).y)) < 0; }, 4);
    EXPECT_LT(At(bot).y, 0.5f) << "down again";
    return highest;
  };
  // The drifting junk is switched off first, so that it can't push a bot in the middle of a jump.
  host.In([] { Part("Junk").SetActive(false); });
  // The same press is made in the well and five units beside it. If the usual jump reaches 1.2,
  // the one in the well must exceed 2.4.
  EXPECT_GT(heightOfJump(Stand("Well")), 2 * heightOfJump(Stand("Well", {5, 0, 0})));
}

TEST_F(StationTest, BotsTakeTheFerriesAndTheLift) {
  AI_Controller& bot = Stand("Deck", {-5, 0, 1});
  // The goals are visited in this order, each trip starting where the last one ended: over to the
  // west and back, over to the east and back, then up to a height of 2.5 and down again.
  for (Vector3 goal : {PlaceOf("West Power-Up"), Vector3(-5, 0, 1), PlaceOf("East Power-Up"), Vector3(3, 0, 1),
                       Vector3(2.6f, 2.5f, 5.8f), Vector3(5, 0, 0)}) {
    ASSERT_TRUE(Travels(bot, goal, 30)) << ToJson(goal).Str();
    ASSERT_EQ(defeats, "");
    // The old destination is cleared, so the next trip doesn't begin with it.
    host.In([&] { bot.Movement->UnsetDestination(); });
  }
}

TEST_F(StationTest, TheShuttleCarriesFromPodToPod) {
  AI_Controller& bot = Stand("West Power-Up", {1, 0, -0.5f});
  // Waits until the deck is within 0.2 of x, then walks towards greater x for the given time. A
  // failed ASSERT leaves only this lambda, not the test.
  auto walkWhenTheShuttleIsAt = [&](float x, double seconds) {
    ASSERT_TRUE(RunUntil([&] { return std::abs(Part("Shuttle/Deck").GetTransform()->Position().x - x) < 0.2f; }, 15));
    Steer(bot, 1, 0);
    Run(seconds);
    Steer(bot, 0, 0);
  };
  // The first walk leads aboard at x = -3. He then stands still and is carried to x = 3, where the
  // second walk leads him off.
  walkWhenTheShuttleIsAt(-3, 0.9);
  walkWhenTheShuttleIsAt(3, 1.1);
  Run(1);
  ASSERT_EQ(defeats, "");
  EXPECT_GT(At(bot).x, 4.6f);
}

TEST_F(StationTest, JunkDriftsOverTheRailingsAndComesBack) {
  auto& junk = The<RigidBody>("Junk/Satellite 3");
  auto isBeyond = [&](float x) { return std::abs(junk.GetTransform()->Position().x) > x; };
  host.In([&] { junk.SetVelocity({6, 0, 0}); });
  EXPECT_TRUE(RunUntil([&] { return isBeyond(15); }, 3));
  // The limit for the way back is 8 and not 15, so junk that merely hovers at the far limit
  // doesn't pass.
  EXPECT_TRUE(RunUntil([&] { return !isBeyond(8); }, 8));
}

TEST_F(StationTest, TheBridgesScreensRun) {
  const float before = The<RawImage>("Bridge/Screen").uv.Min().x;
  Run(1);
  // The difference keeps its sign, so the screen must run towards greater x: from 0.7 to 1.2
  // passes, while a wrap to 0.2 would not.
  EXPECT_NEAR(The<RawImage>("Bridge/Screen").uv.Min().x - before, 0.5, 0.02);
}

}  // namespace
}  // namespace game
