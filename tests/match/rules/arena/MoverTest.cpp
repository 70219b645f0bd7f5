/*
 * Covers things that move by themselves in an arena: yoyo bodies, spline followers, rides that
 * carry heroes, course segments and thrown obstacles. The yoyo and spline tests drive a lone body
 * in a bare world and compare its states or places at given times. The rest use the Works fixture,
 * where Stand() puts a bot beside or on a named part, The() fetches a component by its path, and
 * changes are made on the host. Many of these checks depend on timing, so changed speeds or
 * durations in the templates can break them.
 */
#include "Works.h"
#include "engine/navigation/Navigation.h"
#include "match/rules/arena/movers/RigidbodyFollowPosition.h"
#include "match/rules/arena/obstacles/NetworkObstacleSpawner.h"
#include "match/rules/arena/rides/ZiplineCarriage.h"
#include "match/rules/arena/yoyo/YoyoRigidbody.h"

namespace game {
namespace {

// Runs one body through its yoyo states and logs each change by name, with "!" when the body is
// kinematic at that moment.
struct YoyoTest : TestWorld {
  RigidBody* body = Add<RigidBody>();
  YoyoMoveRigidbody* yoyo = nullptr;
  std::string states;

  YoyoTest() {
    body->useGravity = false;
    body->GetTransform()->SetPosition({3, 0, 4});
    // The object is inactive while the component is added and set up, so that the yoyo starts with
    // these settings and the listener is there for the very first Delay.
    body->GetObject()->SetActive(false);
    yoyo = body->GetObject()->AddComponent<YoyoMoveRigidbody>();
    yoyo->settings.axis = YoyoMoveSettings::Axis::Y;
    yoyo->settings.toY = 2;
    yoyo->OnStateChanged.Add(
        [this](YoYoState state) { states += Text(EnumText(state)).Str() + (body->IsKinematic() ? "! " : " "); });
    body->GetObject()->SetActive(true);
  }
};

TEST_F(YoyoTest, RunsOneCycleMoreThanItsLoopsAndStandsFastOnlyAtFirst) {
  yoyo->loops = 1;
  Run(1.9);
  // Fully out: the start (3, 0, 4) plus 2 along y.
  EXPECT_LT(Distance(body->GetTransform()->Position(), Vector3(3, 2, 4)), 0.05f);
  Run(8);
  // One loop means one repetition, so two cycles run before Disabled. Just the first Delay is
  // kinematic.
  EXPECT_EQ(states, "Delay! Attack Sustain Decay Delay Attack Sustain Decay Disabled ");
}

TEST_F(YoyoTest, StopsAfterItsCycleOrAtOnce) {
  Run(1);
  // Playing while it already runs changes nothing: the log shows no second Delay.
  yoyo->Play();
  // The deferred stop lets the running cycle finish its Decay, although endless or further loops
  // would follow.
  yoyo->StopDeferred();
  Run(4);
  EXPECT_EQ(states, "Delay! Attack Sustain Decay Disabled ");
  yoyo->Play();
  Run(1.2);
  yoyo->Stop();
  // Stop() acts within the call: without another Run() the body is back at its start and at rest.
  EXPECT_EQ(body->GetTransform()->Position(), Vector3(3, 0, 4));
  EXPECT_EQ(body->Velocity(), Vector3());
}

TEST_F(YoyoTest, APhaseWithoutLengthIsOverAtOnce) {
  yoyo->attack = yoyo->decay = {0, 0};
  Run(0.8);
  // With an attack of no length the time must come out as 1, not as a division by zero.
  EXPECT_EQ(yoyo->NormalizedTime(), 1) << "while it stays out";
  Run(0.5);
  EXPECT_EQ(yoyo->State(), YoYoState::Delay);
  EXPECT_EQ(yoyo->NormalizedTime(), 0);
}

TEST_F(TestWorld, SplineFollowerGoesThereAndBackAndStays) {
  Path* path = Add<Path>();
  path->knots = {{{0, 0, 0}}, {{10, 0, 0}}};
  RigidBody* body = Add<RigidBody>();
  body->useGravity = false;
  auto* follower = body->GetObject()->AddComponent<RigidbodyFollowSplinePath>();
  follower->target = path;
  follower->followPosition = true;
  follower->loopType = LoopType::Yoyo;
  follower->loops = 2;
  // The body covers 10 units in 10 seconds. Samples at 5, 10, 15, 20 and 25 seconds thus show it
  // halfway, at the end, halfway back, home, and still home.
  for (float x : {5, 10, 5, 0, 0}) {
    Run(5);
    EXPECT_NEAR(body->GetTransform()->Position().x, x, 0.1f);
  }
  // Each direction counts as a loop, so there and back makes 2.
  EXPECT_EQ(follower->CurentLoops, 2);
}

struct RideTest : Works {};

TEST_F(RideTest, PlatformsCarryAHeroThereAndBack) {
  const char* decks[] = {"Platform/Deck", "PathPlatform/Deck", "Lift/Deck", "CirclingPlatform/Deck"};
  std::vector<AI_Controller*> riders;
  for (const char* deck : decks) riders.push_back(&Stand(deck));
  std::vector<float> farthest(riders.size());
  std::vector<Vector3> starts;
  for (AI_Controller* rider : riders) starts.push_back(At(*rider));
  for (int second = 0; second < 13; ++second) {
    Run(1);
    for (size_t i = 0; i < riders.size(); ++i) {
      // Compared with where the deck is now, not where it was: a rider who slips off falls behind
      // and fails here.
      ASSERT_LT(Distance(At(*riders[i]), PlaceOf(decks[i])), 1.3f) << decks[i] << " after " << second;
      // The greatest distance is kept because the decks return; at the end a rider may be close to
      // his start again.
      farthest[i] = std::max(farthest[i], Distance(At(*riders[i]), starts[i]));
    }
  }
  for (float way : farthest) EXPECT_GT(way, 2.3f);
}

TEST_F(RideTest, ABotWaitsForTheFerryAndCrosses) {
  host.In([] {
    // With the bridge gone and the mesh rebuilt, the bot can't walk across there and has to use
    // the ferry. The rebuild must follow the switch, or paths would still lead over the bridge.
    Part("TileBridge").SetActive(false);
    Navigation::Build();
  });
  Run(3.5);  // it has just left
  AI_Controller& bot = Stand("Platform", {0, 0, -2.5f});
  // The 22 seconds include the wait for the ferry to come back.
  EXPECT_TRUE(Travels(bot, PlaceOf("Platform") + Vector3(0, 0, 13), 22)) << ToJson(At(bot)).Str();
}

TEST_F(RideTest, ABotTakesTheLift) {
  AI_Controller& bot = Stand("Lift", {0, 0, -3});
  EXPECT_TRUE(Travels(bot, PlaceOf("Lift") + Vector3(0, 2.5f, 4), 18)) << ToJson(At(bot)).Str();
}

TEST_F(RideTest, AHeroHoldsTheZiplineToItsEnd) {
  auto& carriage = The<ZiplineCarriage>("Zipline/Handle");
  AI_Controller& bot = Stand("Zipline", {0, 0, -2});
  Run(2);  // a new hero doesn't aim at once
  Steer(bot, 0, 1);
  Run(0.5);
  Steer(bot, 0, 0);
  // The input is held down for the whole ride and released once the carriage is idle again.
  host.In([&] { bot.hero->Input->Lift.Set(true); });
  // The start of the ride is awaited first; a wait for Idle alone could be met before the carriage
  // has moved.
  ASSERT_TRUE(RunUntil([&] { return carriage.State() == ZiplineState::PlayingForward; }, 2));
  ASSERT_TRUE(RunUntil([&] { return carriage.State() == ZiplineState::Idle; }, 4));
  host.In([&] { bot.hero->Input->Lift.Set(false); });
  Run(1.5);
  EXPECT_LT(Distance(At(bot), PlaceOf("Zipline") + Vector3(0, 0, 12)), 1.5f) << ToJson(At(bot)).Str();
}

struct CourseTest : Works {};

TEST_F(CourseTest, ASegmentRunsWhileAnybodyIsInIt) {
  auto& lift = The<YoyoRigidbody>("Segment/Lift/Deck");
  // Lift, spinner and boulder spawner must agree, since the segment switches them together. The
  // short run gives the switch time to take effect.
  auto expectRunning = [&](bool runs) {
    Run(0.2);
    EXPECT_EQ(lift.State() != YoYoState::Disabled, runs);
    EXPECT_EQ(The<RotateRigidbody>("Segment/Spinner/Bar").IsEnabled(), runs);
    auto& spawner = The<NetworkObstacleSpawner>("Segment/BoulderCave/Spawner");
    EXPECT_EQ(host.In([&] { return spawner.IsActive(); }), runs);
  };
  expectRunning(false);
  AI_Controller &walker = Stand("Segment", {4.6f, 0, 3}), &other = Stand("Segment", {-4, 0, 4});
  expectRunning(true);
  // The walker leaves through the near side while the other stays, so the segment must keep
  // running.
  Steer(walker, 1, 0);
  Run(0.8);
  expectRunning(true);
  // A destroyed hero crosses no border, so a segment that waited for him to walk out would run on
  // for ever.
  host.In([&] { other.hero->Character()->NetworkDestroy(); });  // he never walks out
  expectRunning(false);
}

TEST_F(CourseTest, ObstaclesAreParkedOnceAndThrownAgain) {
  auto& spawner = The<NetworkObstacleSpawner>("BoulderCave/Spawner");
  // Intervals this long keep the spawner from throwing by itself; boulders come from launch()
  // alone.
  spawner.initialInterval = spawner.intervalMin = spawner.intervalMax = 100;
  spawner.maxTotalItemsAmount = 2;
  spawner.objectLifetime = 0.5f;
  auto launch = [&] { return host.In([&] { return spawner.Spawn(0); }); };
  Ref<NetworkSceneObject> boulder = launch().First();
  Run(0.7);
  EXPECT_EQ(spawner.Pool.Count(), 1);
  // A parked boulder isn't destroyed: it waits in the pool with its components disabled.
  EXPECT_TRUE(boulder->DisableComponents());

  spawner.itemAmountPerSpawn = 2;
  // One comes from the pool and one is new, which reaches the maximum of 2.
  ASSERT_EQ(launch().Count(), 2);
  Run(0.7);
  ASSERT_EQ(spawner.Pool.Count(), 2);
  spawner.Pool.Last()->GetObject()->SetName("Another");  // so only one is thrown again, and no new one may be made
  // Zero means no limit by age, so the boulder can now be parked just by leaving its box.
  spawner.objectLifetime = 0;
  ASSERT_EQ(launch(), List<Ref<NetworkSceneObject>>{boulder});
  Run(1);
  EXPECT_LT(boulder->GetTransform()->Position().z, PlaceOf("BoulderCave").z - 4) << "as the cave is turned";
  EXPECT_TRUE(RunUntil([&] { return spawner.Pool.Count() == 2; }, 5)) << "out of its box";
}

TEST_F(CourseTest, GroundOfAModeIsInTheMesh) {
  Frame();
  Vector3 onMesh;
  EXPECT_TRUE(host.In([&] { return Navigation::Nearest({45, 0, -5}, 0.5f, -1, onMesh); }));
  // The deck moves, so it isn't part of the mesh, unlike the fixed ground above.
  EXPECT_FALSE(host.In([&] { return Navigation::Nearest(PlaceOf("CirclingPlatform/Deck"), 0.5f, -1, onMesh); }));
}

TEST_F(CourseTest, JunkThatFloatsOffComesInAgain) {
  auto& junk = The<NetworkSceneObject>("FloatingJunk/Satellite 1");
  host.In([&] { junk.Rigid->SetVelocity({0, 50, 0}); });
  Run(0.1);
  // The speed of 50 is cut down to 9.
  EXPECT_NEAR(Length(junk.Rigid->Velocity()), 9, 0.01f);
  Run(0.8);
  const Vector3 place = junk.GetTransform()->Position();
  EXPECT_NEAR(std::abs(place.x), 14, 0.7f);
  // Place and velocity have opposite signs along x, so the junk is heading inwards: at x = 14 it
  // must move towards smaller x.
  EXPECT_LT(place.x * junk.Rigid->Velocity().x, 0);
}

}  // namespace
}  // namespace game
