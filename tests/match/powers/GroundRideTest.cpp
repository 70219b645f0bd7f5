/*
 * Tests the two powers that turn ann into something that moves along the ground. What the shell
 * and the swimmer share runs once for each hero: following the surface, stopping at walls and
 * edges, the price of getting back on, and moving ground. The rest is split between the shell,
 * which knocks opponents over, and the swimmer, which leaps and bites. Mount and Dismount frame a
 * ride, Push sets the stick until it is changed and Drive moves for a given time, so places and
 * energy can be worked out from the durations.
 */
#include "EveryPower.h"
#include "RideMatch.h"
#include "match/hero/AimDriver.h"
#include "match/hero/movement/Movement.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// PowerCase takes a plain function pointer, which can't carry a captured name, so the mesh is a
// template argument. That in turn needs named arrays with static storage; a string literal would
// not compile.
template <const char* meshName>
bool Shows(Hero& user, Hero&) {
  return RideMatch::IsDrawnAs(user, meshName);
}
constexpr char kShell[] = "Shell", kShark[] = "Shark";

INSTANTIATE_TEST_SUITE_P(GroundShell, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_turtle", .shows = Shows<kShell>, .isUsedByBots = false}));
INSTANTIATE_TEST_SUITE_P(GroundSwim, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_shark", .shows = Shows<kShark>, .isUsedByBots = false}));

struct GroundCase {
  const char* heroId;
  // Getting back on within this many seconds of leaving costs reentryPrice in energy.
  double reentryTime;
  float reentryPrice;
};
void PrintTo(const GroundCase& ride, std::ostream* out) { *out << ride.heroId; }

struct EveryGroundRide : RideMatch, testing::WithParamInterface<GroundCase> {
  EveryGroundRide() { Begin(GetParam().heroId, Bare, -5); }
};
INSTANTIATE_TEST_SUITE_P(Rides, EveryGroundRide,
                         testing::Values(GroundCase{"h_turtle", 1, 20}, GroundCase{"h_shark", 0.5, 15}));

TEST_P(EveryGroundRide, FollowsTheSurfaceAndWaitsAtItsEdge) {
  Mount();
  // A ride lies level with the surface, whereas a standing hero's pelvis is about 0.55 above it.
  EXPECT_NEAR(PlaceOf(ann).y, 0, 0.02);
  EXPECT_TRUE(host->In([&] { return AimDriver::IgnoredHeroes->Contains(ann); }));
  Push(0, 1);
  // The wait is meant to run out: she keeps riding for the whole second though the stick pushes
  // her over the edge.
  EXPECT_FALSE(RunUntil([&] { return !IsRiding(ann); }, 1));
  EXPECT_NEAR(PlaceOf(ann).z, 3, 0.11);
  Drive(0, -1, 0.34);
  Drive(1, 0, 0.7);
  Run(0.2);
  EXPECT_NEAR(PlaceOf(ann).y, 0.95, 0.02) << "on the deck";
  // At 16 a second the 2.44 s cost 39.04, so about 61 is left.
  EXPECT_NEAR(EnergyOf(ann), 100 - 16 * 2.44, 0.5);
}

TEST_P(EveryGroundRide, SlidesAlongWallsGatesAndLockedDoorsButNeverThrough) {
  for (const char* layer : {"Environment", "Mover", "Dynamic"}) {
    SCOPED_TRACE(layer);
    Ref<Object> wall = host->In([&] {
      Object* thin = HeroStage::AddGround(kMiddle + Vector3(1.5f, 8, 0), {0.1f, 8, 12})->GetObject();
      thin->SetLayer(Layers::Index(layer));
      thin->AddComponent<RigidBody>()->SetKinematic(true);
      return thin;
    });
    Mount();
    // A slanting push must lose only the part that points into the wall, so she still gets on
    // along z.
    Drive(0.95f, 0.3f, 0.7);
    EXPECT_GT(PlaceOf(ann).z, 1.2f);
    // Then she pushes and jumps straight at it for a second. Leaving the ride afterwards shows on
    // which side she really is, and that she can stand there.
    Push(1, 0);
    Press(ann->Input->Jump);
    Run(1);
    Push(0, 0);
    Dismount(0.6);
    EXPECT_NEAR(PlaceOf(ann).x, 1.1, 0.3);
    EXPECT_NEAR(PlaceOf(ann).y, 0.55, 0.1);
    host->In([&] { DestroyNow(wall); });
    Respawn();
  }
}

TEST_P(EveryGroundRide, StopsAtARaisedLift) {
  host->In([&] {
    Object* column = HeroStage::AddGround(kMiddle + Vector3(2, 3, 0), {1, 2.9f, 12})->GetObject();
    column->SetLayer(Layers::Index("Mover"));
    RigidBody* body = column->AddComponent<RigidBody>();
    body->mass = Resources::Load<RigidBody>("Prefabs/Arena/Parts/Body")->mass;
    // Unlike the walls above this one is not kinematic. It has the weight of an arena part and
    // hangs in place for want of gravity, so a ride could shove it.
    body->useGravity = false;
  });
  Mount();
  Drive(1, 0, 0.7);
  EXPECT_NEAR(PlaceOf(ann).x, 1.1, 0.3);
}

TEST_P(EveryGroundRide, ComesDownFromHighUpAtThePushOfTheStick) {
  host->In([&] { MoveHero(*ann, {0, 5, 0}); });
  Mount(0.1);
  EXPECT_GT(PlaceOf(ann).y, 4);
  Drive(-1, 0, 0.2);
  Run(0.6);
  EXPECT_NEAR(PlaceOf(ann).y, 0, 0.02);
}

TEST_P(EveryGroundRide, CostsMoreRightAfterLeavingIt) {
  // Tries both sides of the limit: for the turtle, 1.06 s off the ride costs nothing extra and
  // 0.94 s costs 20.
  for (auto [pause, price] : {std::pair(0.06, 0.0f), {-0.06, GetParam().reentryPrice}}) {
    Mount();
    Dismount(GetParam().reentryTime + pause);
    float before = EnergyOf(ann);
    // A single step keeps the running cost of the ride out of the difference.
    Mount(kStep);
    EXPECT_NEAR(before - EnergyOf(ann), price, 0.5);
  }
}

struct RideOnMovingGround : RideMatch, testing::WithParamInterface<const char*> {
  void KeepRiding(
      double seconds, float x = 0, float z = 0, const std::function<void()>& look = [] {}) {
    for (double left = seconds; left > 0; left -= kStep) {
      // Refilled before each step, since a ride this long would otherwise use up the energy and
      // end.
      host->In([&] { ann->Status->SetEnergy(100); });
      Push(x, z);
      Frame();
      look();
    }
  }

  Ref<Transform> GoAlongWith(const char* name, double seconds) {
    Ref<Transform> deck = host->In([&] { return Scenes::FindObject(name)->GetTransform()->FindChild("Deck"); });
    host->In([&] { deck->FindChild("Riders")->GetObject()->SetActive(false); });  // it tells bots to let go of all
    PutOn(deck, ann);
    Mount(0.5);
    // Both are taken once she rides: place is where she sits relative to the deck, start is where
    // the deck was. From then on slip keeps her largest shift on the deck and way the farthest the
    // deck got.
    const Vector3 start = deck->Position(), place = ann->Body->Pelvis.Position() - start;
    EXPECT_NEAR(place.y, 0, 0.1);
    float slip = 0, way = 0;
    KeepRiding(seconds, 0, 0, [&] {
      slip = std::max(slip, Distance(ann->Body->Pelvis.Position() - deck->Position(), place));
      way = std::max(way, Distance(start, deck->Position()));
    });
    EXPECT_LT(slip, 0.3);
    // Without this a deck that never moved would pass the check for slipping.
    EXPECT_GT(way, 2);
    return deck;
  }
};
INSTANTIATE_TEST_SUITE_P(Rides, RideOnMovingGround, testing::Values("h_turtle", "h_shark"));

TEST_P(RideOnMovingGround, GoesAlongAndLeavesItAgain) {
  arena = "SpaceStation";
  Begin(GetParam(), Bare, -3);
  GoAlongWith("West Ferry", 9);
  Dismount();
  Ref<Transform> deck = GoAlongWith("Lift", 9);
  // Waits up to 9 s more, riding along, until the lift is level with the bridge; only then does
  // she push off.
  for (double left = 9; left > 0 && deck->Position().y < 2.5f; left -= kStep) KeepRiding(kStep);
  KeepRiding(0.4, 0, 1);
  EXPECT_GT(ann->Body->Pelvis.Position().z, 4.7f) << "on the bridge";
  EXPECT_NEAR(ann->Body->Pelvis.Position().y, 2.5, 0.1);
}

TEST_P(RideOnMovingGround, FallsWithGroundThatBreaks) {
  arena = "SpaceStation";
  Begin(GetParam(), Bare, -3);
  Ref<Transform> deck = GoAlongWith("West Ferry", 9);
  host->In([&] {
    // The deck itself stays and goes on moving without anything solid in it, so being below it
    // means that she fell through.
    for (const Ref<Collider>& solid : deck->GetAllInChildren<Collider>()) solid->SetEnabled(false);
  });
  KeepRiding(0.6);
  EXPECT_FALSE(IsRiding(ann));
  EXPECT_LT(ann->Body->Pelvis.Position().y, deck->Position().y);
}

// ---- The shell

struct GroundShellTest : RideMatch {};

TEST_F(GroundShellTest, BowlsOpponentsOverAndPassesThroughFriends) {
  Begin("h_turtle");
  Ref<Hero> mate = &AddHero("cat", 1, {1.5f, 0, 0});
  Mount();
  Drive(1, 0, 0.4);
  Run(0.3);
  EXPECT_NEAR(LossOf(bob), 1.5 * Record(*host, "ann")->AttackValue, 1) << "once, for all his parts";
  EXPECT_GT(Distance(PlaceOf(bob), {3, 0.55f, 0}), 1);
  EXPECT_EQ(LossOf(mate), 0);
  // He stands halfway on her path to bob and must be neither hurt nor pushed.
  EXPECT_NEAR(PlaceOf(mate).x, 1.5, 0.2);
}

TEST_F(GroundShellTest, HitsTheSameOneOnceASecond) {
  Begin("h_turtle", Bare, 2);
  // Kinematic parts stay put when hit, so the shell can cross the same spot again and again.
  for (BodyPart* part : bob->Body->All) host->In([&] { part->rigid->SetKinematic(true); });
  int hits = 0;
  bob->Status->OnDamageReceived.Add(bob.Get(), [&](Hero*, DamageInfo) { ++hits; });
  Mount();
  Drive(1, 0, 0.45);
  Drive(-1, 0, 0.4);
  // There and back takes 0.85 s, within a second of the first hit, so the second crossing doesn't
  // count. The pause puts the third one beyond that second.
  EXPECT_EQ(hits, 1);
  Run(0.4);
  Drive(1, 0, 0.4);
  EXPECT_EQ(hits, 2);
}

TEST_F(GroundShellTest, FallsOverAPitWhetherTheStickIsPushedOrNot) {
  Begin("h_turtle");
  for (float push : {0, 1}) {
    // The ground ends near z = 3, so 5 is over the pit and the ride finds nothing to hold on to,
    // with or without a push.
    host->In([&] { MoveHero(*ann, {0, 0.5f, 5}); });
    Push(0, push);
    Mount();
    EXPECT_FALSE(IsRiding(ann));
    EXPECT_TRUE(RunUntil([&] { return PlaceOf(ann).y < -2; }, 1));
    Push(0, 0);
    Set(ann->Input->Super, false);
    Respawn();
  }
}

TEST_F(GroundShellTest, DISABLED_Film) {
  Begin("h_turtle", Hosted, 2.2f);
  Tap("Super");
  Film(2, 0.1);
  Steer({1, 0});
  Film(3, 0.12);
  Steer({});
  Film(5, 0.2);
  Tap("Super");
  Film(2, 0.14);
  SaveFilm("ground_shell-hit");
}

// ---- The swimmer

struct GroundSwimTest : RideMatch {
  void Dive(float distance = 3) {
    Begin("h_shark", Bare, distance);
    Mount();
  }
  void LeapAndBite() {
    Press(ann->Input->Jump);
    // A bite works only in the air, so she needs a moment to leave the ground.
    Run(0.14);
    Press(ann->Input->Hit);
  }
};

TEST_F(GroundSwimTest, LeapsTwiceAtMost) {
  Dive();
  // A short push turns her away from bob, so that the leaps go along -x.
  Drive(-1, 0, kStep);
  float highest = 0;
  for (int press = 0; press < 3; ++press) {
    Press(ann->Input->Jump);
    // The condition never holds, as highest starts at 0 and can only grow. It is there to record
    // the height on the way, and the wait lasts its full 0.24 s.
    RunUntil([&] { return (highest = std::max(highest, PlaceOf(ann).y)) < -1; }, 0.24);
  }
  Run(1);
  EXPECT_NEAR(highest, 4.8, 0.4);
  EXPECT_NEAR(PlaceOf(ann).x, -6, 0.5) << "half a leap, and a whole one";
  EXPECT_NEAR(PlaceOf(ann).y, 0, 0.02);
  // Landing must give the leaps back.
  Press(ann->Input->Jump, 0.3);
  EXPECT_GT(PlaceOf(ann).y, 2);
}

TEST_F(GroundSwimTest, FallsWhereItLeapsIntoAPit) {
  Dive(-5);
  Drive(0, 1, kStep);
  Press(ann->Input->Jump);
  EXPECT_TRUE(RunUntil([&] { return !IsRiding(ann); }, 1));
  EXPECT_TRUE(RunUntil([&] { return PlaceOf(ann).y < -2; }, 1));
}

TEST_F(GroundSwimTest, ALeapOfNoLengthEnds) {
  Dive();
  ann->Movement->control->direction = {};
  Press(ann->Input->Jump);
  Run(0.1);
  // She can only drive off once the leap is over, so covering ground here proves that it ended.
  Drive(-1, 0, 0.2);
  EXPECT_LT(PlaceOf(ann).x, -0.8);
}

TEST_F(GroundSwimTest, BitesTheNearestOpponentFromTheAir) {
  Dive(4);
  // The mate is nearest but a friend. Of the opponents bob is 4 away and dan about 4.74, so bob is
  // the one to bite.
  Ref<Hero> mate = &AddHero("cat", 1, {1.5f, 0, 1}), farther = &AddHero("dan", 2, {-4.5f, 0, 1.5f});
  Press(ann->Input->Hit);
  Run(0.3);
  EXPECT_EQ(LossOf(bob), 0) << "not from the ground";
  LeapAndBite();
  ASSERT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 0.3));
  EXPECT_NEAR(LossOf(bob), 1.5 * Record(*host, "ann")->AttackValue, 1);
  EXPECT_TRUE(host->In([&] { return bob->Movement->disableUntil > Clock::Now(); }));
  Run(0.7);
  EXPECT_GT(PlaceOf(bob).x, 4.2);
  EXPECT_EQ(LossOf(mate) + LossOf(farther), 0);
  // The remainder is the distance to the nearest multiple of 0.95, so the floor at 0 and the deck
  // at 0.95 both pass.
  EXPECT_NEAR(std::remainder(PlaceOf(ann).y, 0.95), 0, 0.03) << "back in the floor, or the deck";

  float loss = LossOf(bob);
  LeapAndBite();
  Run(0.3);
  EXPECT_GT(LossOf(bob), loss);
}

TEST_F(GroundSwimTest, BitesWhoStandsBeforeAWallButNotWhoStandsBehindIt) {
  Dive(-4);
  // Bob stands at -4: a wall at -3.4 is between them, one at -4.5 is behind him. The case without
  // a bite must come first, because his loss is never reset.
  for (auto [x, isBitten] : {std::pair(-3.4f, false), {-4.5f, true}}) {
    Ref<Object> wall = host->In([&] {
      return HeroStage::AddGround(kMiddle + Vector3(x, 8, 0), {0.1f, 8, 12})->GetObject();
    });
    LeapAndBite();
    Run(1.2);
    EXPECT_EQ(LossOf(bob) > 0, isBitten) << x;
    EXPECT_NEAR(PlaceOf(ann).y, 0, 0.02) << "back in the floor";
    host->In([&] { DestroyNow(wall); });
  }
}

TEST_F(GroundSwimTest, LandsWhenItsVictimIsGone) {
  Dive(-5);
  LeapAndBite();
  // He vanishes while the bite is under way, so it has to finish without a victim and bring her
  // back to the floor, still riding.
  host->In([&] { bob->Character()->NetworkDestroy(); });
  Run(0.8);
  EXPECT_TRUE(IsRiding(ann));
  EXPECT_NEAR(PlaceOf(ann).y, 0, 0.02);
}

TEST_F(GroundSwimTest, ABiteCutShortLocksTheNextOnes) {
  Dive(-4.5f);
  LeapAndBite();
  // Leaves the ride in the middle of the bite. A full second later the next bite must still fail,
  // and the one cut short must not have hurt him either.
  Dismount(1);
  Mount();
  LeapAndBite();
  Run(0.5);
  EXPECT_EQ(LossOf(bob), 0);
}

TEST_F(GroundSwimTest, OnlyCreepsOutsideTheArena) {
  Dive(-5);
  SetBounds({-20, 0.1f, -20}, Vector3(20));  // the floor is outside, her breast is not
  Drive(1, 0, 1);
  Press(ann->Input->Jump, 0.2);
  // A whole second of driving yields just 1.8, where 0.2 s gave over 0.8 before, and the press for
  // a leap must not lift her.
  EXPECT_LT(Distance(PlaceOf(ann), {1.8f, 0, 0}), 0.15);
}

TEST_F(GroundSwimTest, DISABLED_Film) {
  Begin("h_shark", Hosted, 2.5f);
  Tap("Super");
  Film(1, 0.1);
  Steer({-1, 1});
  Film(2, 0.16);
  Steer({1, -0.3f});
  Film(1, 0.12);
  Steer({});
  Tap("Jump");
  Film(2, 0.06);
  Touch("Hit", true);
  Film(3, 0.06);
  Film(3, 0.25);
  SaveFilm("ground_swim-bite");
}

}  // namespace
}  // namespace game
