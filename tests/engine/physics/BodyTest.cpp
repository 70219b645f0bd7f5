/*
 * Builds small scenes and compares positions and velocities after stepping them, to pin down how
 * rigid bodies move, turn, sleep, wake and follow their transforms. Frame advances the world, by
 * one step of 0.02 s in these tests, and Run does so for a span of seconds. Work that must happen
 * inside a step goes through Hand, whose function a test sets and may replace midway. Gravity is
 * 21 downwards, so one step from rest gives a velocity of -0.42 and a fall of 0.0084; several
 * expected values and tolerances rest on these two numbers.
 */
#include "PhysicsTest.h"

namespace engine {
namespace {

using BodyTest = PhysicsTest;

// Does as the test says in each physics step.
class Hand : public Component {
  DESCRIBED(Hand, Component)

 public:
  std::function<void()> act;
  void OnPhysicsStep() override {
    // Calling an empty std::function would throw, so a Hand without a task must be skipped.
    if (act) act();
  }
};
REGISTER(Hand);

TEST_F(BodyTest, AddedVelocityShowsAfterTheStep) {
  RigidBody* ball = Ball({0, 5, 0});
  ball->useGravity = false;
  // Add only queues the change, while SetVelocity shows at once. The step then sums both and
  // already moves by the result: 3 * 0.02 = 0.06 in x.
  ball->Add({3, 0, 0}, ForceMode::VelocityChange);
  EXPECT_EQ(ball->Velocity(), Vector3());
  ball->SetVelocity({0, 1, 0});
  EXPECT_EQ(ball->Velocity(), Vector3(0, 1, 0));
  Frame();
  EXPECT_EQ(ball->Velocity(), Vector3(3, 1, 0));
  EXPECT_EQ(At(ball), Vector3(0.06f, 5.02f, 0));
  // A queued push is used up by one step, so a second frame must not add another 3.
  Frame();
  EXPECT_EQ(ball->Velocity(), Vector3(3, 1, 0));
}

TEST_F(BodyTest, ForcesFollowTheirModes) {
  struct Case {
    ForceMode mode;
    float velocity, spin;  // of 10 kg and an inertia of 5 under 100
  };
  // Velocity gained is 100 / 10 * 0.02 = 0.2 for Force, 100 * 0.02 = 2 for Acceleration, 100 / 10
  // = 10 for Impulse and 100 for VelocityChange. Spin divides by the inertia of 5 instead of the
  // mass, hence 0.4 and 20.
  for (Case c : {Case{ForceMode::Force, 0.2f, 0.4f},
                 {ForceMode::Acceleration, 2, 2},
                 {ForceMode::Impulse, 10, 20},
                 {ForceMode::VelocityChange, 100, 100}}) {
    RigidBody* ball = Ball({0, 0, 0});
    ball->useGravity = false;
    ball->mass = 10;
    ball->drag = ball->angularDrag = 0;
    // The spin reaches 100, which the default limit, seen as 7 in the next test, would cut down.
    ball->maxAngularVelocity = 1000;
    ball->SetInertiaTensor(Vector3(5));
    ball->Add({100, 0, 0}, c.mode);
    ball->AddTorque({0, 100, 0}, c.mode);
    Frame();
    EXPECT_NEAR(ball->Velocity().x, c.velocity, 1e-4f) << EnumText(c.mode);
    EXPECT_NEAR(ball->AngularVelocity().y, c.spin, 1e-4f) << EnumText(c.mode);
    DestroyNow(ball->GetObject());
  }
}

TEST_F(BodyTest, DragSpinLimitAndFixedAxes) {
  RigidBody* ball = Ball({0, 0, 0});
  ball->useGravity = false;
  ball->drag = 5;
  ball->constraints = 4 | 32;  // y of both
  ball->SetVelocity({10, 10, 0});
  ball->SetAngularVelocity({10, 10, 0});
  Frame();
  // Drag takes 5 * 0.02, a tenth, so 10 becomes 9.
  EXPECT_EQ(ball->Velocity(), Vector3(9, 0, 0));
  // The limit applies before the fixed axis is cleared: (10, 10, 0) shrinks to length 7, about
  // (4.95, 4.95, 0), and dropping y leaves 4.95. The other order would leave 7.
  EXPECT_NEAR(Length(ball->AngularVelocity()), 7 / std::sqrt(2), 1e-3f);
  EXPECT_EQ(ball->AngularVelocity().y, 0);
}

TEST_F(BodyTest, WeightComesFromColliders) {
  RigidBody* body = Put<RigidBody>("Body", {});
  EXPECT_EQ(body->InertiaTensor(), Vector3(1));
  body->mass = 12;
  auto box = body->GetObject()->AddComponent<BoxCollider>();
  box->size = {1, 2, 3};
  // A solid box has mass / 12 times the squares of the other two sides: here 4 + 9, 1 + 9 and 1 +
  // 4.
  EXPECT_EQ(body->InertiaTensor(), Vector3(13, 10, 5));

  // Two halves make the same whole, also when one is a turned child.
  box->size = {1, 1, 3};
  box->center = {0, 0.5f, 0};
  auto half = Put<BoxCollider>("Half", {0, -0.5f, 0}, "Default", body);
  half->size = {3, 1, 1};
  // Turned about y, the 3 x 1 x 1 half spans 1 x 1 x 3 and fills the lower part of the same 1 x 2
  // x 3 box.
  half->GetTransform()->SetEulerAngles({0, 90, 0});
  EXPECT_NEAR(Distance(body->InertiaTensor(), Vector3(13, 10, 5)), 0, 1e-4f);
  EXPECT_EQ(body->CentreOfMass(), Vector3());

  half->SetEnabled(false);
  EXPECT_EQ(body->CentreOfMass(), Vector3(0, 0.5f, 0));
  // Values set by hand win: enabling the half again must not bring back those computed from the
  // colliders.
  body->SetInertiaTensor(Vector3(7));
  body->SetCentreOfMass({1, 0, 0});
  half->SetEnabled(true);
  Frame();
  EXPECT_EQ(body->InertiaTensor(), Vector3(7));
  // The setter takes a place in the body's own space but the getter returns one in the world,
  // hence the added position.
  EXPECT_EQ(body->CentreOfMass(), Vector3(1, 0, 0) + At(body));
}

TEST_F(BodyTest, TurnsAboutItsCentreOfMass) {
  RigidBody* body = Put<RigidBody>("Club", {0, 0, 0});
  body->GetObject()->AddComponent<SphereCollider>()->center = {2, 0, 0};
  body->useGravity = false;
  body->angularDrag = 0;
  body->SetAngularVelocity({0, kPi, 0});
  // One second at pi is half a turn, which carries the origin from 2 left of the centre to 2 right
  // of it.
  Run(1);
  EXPECT_NEAR(Distance(At(body), {4, 0, 0}), 0, 0.01f);
  EXPECT_NEAR(Distance(body->CentreOfMass(), {2, 0, 0}), 0, 0.001f);
}

TEST_F(BodyTest, WritingATransformPlacesTheBody) {
  Floor();
  Object* group = NewObject("Group");
  RigidBody* ball = Ball({0, 5, 0});
  ball->GetTransform()->SetParent(group->GetTransform());
  ball->SetVelocity({2, 0, 0});
  Frame();
  // Moving the parent between steps shifts the ball by the same 10 and keeps its velocity. In two
  // steps it falls 0.0084 + 0.0168 = 0.0252, which the tolerance of 0.03 allows for.
  group->GetTransform()->SetPosition({0, 0, 10});
  Frame();
  EXPECT_NEAR(Distance(At(ball), {0.08f, 5, 10}), 0, 0.03f);
  EXPECT_EQ(ball->Velocity().x, 2);

  // Another parent disturbs nothing; neither does a parent that physics moves.
  RigidBody* other = Ball({20, 8, 0});
  other->SetVelocity({-3, 0, 0});
  ball->GetTransform()->SetParent(other->GetTransform());
  Vector3 before = At(ball), velocity = ball->Velocity();
  Frame();
  EXPECT_NEAR(At(ball).x, before.x + velocity.x * 0.02f, 1e-4f);
  Run(2);
  EXPECT_NEAR(At(ball).y, 0.5f, 0.01f);
}

TEST_F(BodyTest, WhatIsNotFiniteStaysOut) {
  ExpectLine("\"Ball\" was given a number that isn't finite");
  RigidBody* ball = Ball({0, 5, 0});
  Frame();
  Vector3 place = At(ball);
  // These writes must be dropped whole. The ball then only falls on, by 0.84 * 0.02 = 0.0168 in
  // this step, within the 0.02 allowed.
  ball->Add({NAN, 0, 0});
  ball->SetVelocity({0, INFINITY, 0});
  ball->MoveTo({NAN, 0, 0});
  ball->GetTransform()->SetPosition({NAN, 0, 0});
  Frame();
  EXPECT_NEAR(Distance(At(ball), place), 0, 0.02f);
  ball->drag = NAN;
  Frame();
  EXPECT_TRUE(IsFinite(At(ball)));
}

TEST_F(BodyTest, BelowAnObjectAtNoPlaceABodyWaitsForItsReturn) {
  ExpectLine("\"Ball\" was given a number that isn't finite");
  Object* group = NewObject("Group");
  RigidBody* ball = Ball({0, 5, 0});
  ball->SetKinematic(true);
  ball->GetTransform()->SetParent(group->GetTransform());
  Frame();
  // Under a parent at NaN the ball has no usable world place. It must keep its local one to be
  // back at (0, 5, 0) once the group returns.
  group->GetTransform()->SetPosition({NAN, 0, 0});
  Run(0.1);
  group->GetTransform()->SetPosition({});
  Run(0.1);
  EXPECT_NEAR(Distance(At(ball), {0, 5, 0}), 0, 0.001f);
}

TEST_F(BodyTest, AFistGrownInsideAHeroPartsGently) {
  RigidBody* chest = Ball({0, 5, 0}, 0.3f);
  RigidBody* fist = Ball({0.35f, 5, 0}, 0.085f);
  for (RigidBody* body : {chest, fist}) {
    body->useGravity = false;
    body->maxDepenetrationVelocity = 0.01f;
  }
  Frame();
  fist->GetObject()->Get<SphereCollider>()->radius = 0.085f * 3.5f;
  float fastest = 0;
  float before = Distance(At(fist), At(chest));
  for (int i = 0; i < 25; ++i) {
    Frame();
    fastest = std::max({fastest, Length(fist->Velocity()), Length(chest->Velocity())});
  }
  // Parting at 0.01 per second for 25 steps, or 0.5 s, gives 0.005. The push-out must not show up
  // as velocity, which the next check limits.
  EXPECT_NEAR(Distance(At(fist), At(chest)) - before, 0.005f, 0.002f);
  EXPECT_LT(fastest, 0.001f);
}

TEST_F(BodyTest, FastBallsBounceOffThinWalls) {
  auto rubber = std::make_unique<PhysicsMaterial>();
  rubber->bounciness = 1;
  BoxCollider* wall = Box({10, 0, 0}, {0.2f, 10, 10});
  wall->material = rubber.get();
  int passed = 0;
  float slowest = 100;
  for (int i = 0; i < 20; ++i) {
    // At 30 a ball covers 0.6 per step, three times the wall's thickness. Twenty starts 0.03 apart
    // sample a whole step's length, so the wall is met at many different moments within a step.
    RigidBody* ball = Ball({i * 0.03f, 0, 0}, 0.3f);
    ball->GetObject()->Get<SphereCollider>()->material = rubber.get();
    ball->collisionDetection = Detection::Continuous;
    ball->useGravity = false;
    ball->SetVelocity({30, 0, 0});
    Run(0.5);
    passed += At(ball).x > 10;
    slowest = std::min(slowest, -ball->Velocity().x);
    DestroyNow(ball->GetObject());
  }
  EXPECT_EQ(passed, 0);
  EXPECT_GT(slowest, 29);
}

TEST_F(BodyTest, NothingMissesALiftOnItsWay) {
  RigidBody* lift = Box({0, 0, 0}, {4, 0.1f, 4})->GetObject()->AddComponent<RigidBody>();
  lift->SetKinematic(true);
  Hand* hand = Add<Hand>();
  // The lift rises 0.3 per step against a ball falling at least 0.6, so they close by 0.9 or more.
  // The starts spread over 19 * 0.07 = 1.33 to cover that gap.
  hand->act = [&] { lift->MoveTo(At(lift) + Vector3(0, 0.3f, 0)); };
  for (int i = 0; i < 20; ++i) {
    RigidBody* ball = Ball(At(lift) + Vector3(0, 6 + i * 0.07f, 0), 0.3f);
    ball->collisionDetection = Detection::Continuous;
    ball->SetVelocity({0, -30, 0});
    for (int step = 0; step < 15; ++step) {
      Frame();
      RayHit hit;
      // Starting 0.1 above the lift's centre, the ray meets its top after 0.1 - 0.05 = 0.05, so
      // queries must find the moving lift where its transform shows it.
      EXPECT_TRUE(Physics::Ray(At(lift) + Vector3(1.5f, 0.1f, 0), -Vector3::Up(), 0.2f, LayerMask::Everything(), &hit));
      EXPECT_NEAR(hit.distance, 0.05f, 1e-3f);
    }
    EXPECT_GT(At(ball).y, At(lift).y) << i;
    DestroyNow(ball->GetObject());
  }
}

TEST_F(BodyTest, AFastBallRollsEvenly) {
  Floor();
  RigidBody* ball = Ball({-20, 0.3f, 0}, 0.3f);
  ball->collisionDetection = Detection::Continuous;
  ball->maxAngularVelocity = 1000;
  ball->SetVelocity({20, 0, 0});
  // A spin of speed over radius cancels the motion at the point of contact, so the ball rolls
  // without slipping. Continuous detection must not cut its steps short against the floor.
  ball->SetAngularVelocity({0, 0, -20 / 0.3f});
  Run(0.2);
  for (int i = 0; i < 50; ++i) {
    float x = At(ball).x;
    Frame();
    EXPECT_NEAR(At(ball).x - x, ball->Velocity().x * 0.02f, 0.001f);
  }
}

TEST_F(BodyTest, KinematicBodiesCarryAndPush) {
  RigidBody* platform = Box({0, 0, 0}, {4, 1, 4})->GetObject()->AddComponent<RigidBody>();
  platform->SetKinematic(true);
  RigidBody* crate = Crate({0, 1, 0});
  Run(2);  // it sleeps
  Hand* hand = Add<Hand>();
  Vector3 target;
  hand->act = [&] { platform->MoveTo(target += Vector3(0.03f, 0.02f, 0)); };
  Run(2);
  EXPECT_EQ(At(platform), Vector3(3, 2, 0));
  EXPECT_NEAR(platform->Velocity().x, 1.5f, 1e-3f);
  EXPECT_NEAR(Distance(At(crate), At(platform) + Vector3::Up()), 0, 0.05f);

  // Moving its transform does the same; down, too.
  hand->act = [&] { platform->GetTransform()->SetPosition(At(platform) - Vector3(0, 0.01f, 0.02f)); };
  // The change of direction may shift the crate, so its seat is measured only after it has had
  // time to settle.
  Run(0.5);
  Vector3 seat = At(crate) - At(platform);
  Run(2);
  EXPECT_NEAR(platform->Velocity().z, -1, 1e-3f);
  EXPECT_NEAR(Distance(At(crate) - At(platform), seat), 0, 0.02f);
}

TEST_F(BodyTest, APlacedPlatformFlingsNothing) {
  RigidBody* platform = Box({0, -20, 0}, {4, 1, 4})->GetObject()->AddComponent<RigidBody>();
  platform->SetKinematic(true);
  RigidBody* crate = Crate({0, 1, 0});
  crate->useGravity = false;
  Frame();
  // Read as motion, this jump of 20.01 in one step would be a velocity of about 1000. The platform
  // ends 0.01 inside the crate, and that overlap must be resolved without a throw.
  platform->GetTransform()->SetPosition({0, 0.01f, 0});
  Frame();
  EXPECT_EQ(platform->Velocity(), Vector3());
  Run(0.5);
  EXPECT_NEAR(At(crate).y, 1, 0.02f);
  EXPECT_LT(Length(crate->Velocity()), 0.01f);
}

TEST_F(BodyTest, TurnsArriveInTheStep) {
  RigidBody* wheel = Crate({0, 0, 0});
  wheel->SetKinematic(true);
  Frame();
  float seen = -1;
  Hand* hand = Add<Hand>();
  hand->act = [&] {
    wheel->TurnTo(Euler(0, 3, 0));
    // Still the old angle: TurnTo only sets the goal, which the step reaches after the hook.
    seen = wheel->GetTransform()->EulerAngles().y;
  };
  Frame();
  EXPECT_EQ(seen, 0);
  EXPECT_NEAR(wheel->GetTransform()->EulerAngles().y, 3, 1e-3f);
  EXPECT_NEAR(wheel->AngularVelocity().y, 3 * kDegToRad / 0.02f, 1e-3f);
  wheel->SetVelocity({1, 0, 0});
  wheel->Add({100, 0, 0});
  Frame();
  EXPECT_EQ(At(wheel), Vector3());
}

TEST_F(BodyTest, KinematicChildrenAreCarried) {
  RigidBody* car = Crate({0, 0, 0});
  car->useGravity = false;
  car->SetVelocity({5, 0, 0});
  RigidBody* roof = Box({0, 3, 0}, Vector3(1))->GetObject()->AddComponent<RigidBody>();
  roof->SetKinematic(true);
  roof->GetTransform()->SetParent(car->GetTransform());
  Run(1);
  EXPECT_NEAR(Distance(At(roof), {5, 3, 0}), 0, 1e-3f);
  EXPECT_NEAR(roof->Velocity().x, 5, 0.01f);
}

TEST_F(BodyTest, ASleeperBelowAMovingBodyStays) {
  Floor();
  RigidBody* crate = Crate({5, 0.5f, 0});
  RigidBody* train = Crate({0, 0.5f, 5});
  crate->GetTransform()->SetParent(train->GetTransform());
  Run(2);
  Vector3 place = At(crate);
  train->SetVelocity({0, 5, 0});
  Run(0.2);
  EXPECT_EQ(At(crate), place);
  // The local position is read afresh because it changed when the parent moved and the crate
  // stayed. Written back 1 higher, it puts the crate at 1.5, less one step's fall.
  crate->GetTransform()->SetLocalPosition(crate->GetTransform()->LocalPosition() + Vector3::Up());
  Frame();
  EXPECT_NEAR(At(crate).y, 1.5f, 0.02f);
}

TEST_F(BodyTest, MovesOfAnySizeArrive) {
  RigidBody* lift = Crate({0, 0, 0});
  lift->SetKinematic(true);
  for (int i = 0; i < 100; ++i) {
    // A threshold that skipped moves this small would leave the lift at 0 instead of 0.001 after
    // 100 frames.
    lift->MoveTo(At(lift) + Vector3(0, 0.00001f, 0));
    Frame();
  }
  EXPECT_NEAR(At(lift).y, 0.001f, 1e-5f);

  // From kinematic to dynamic: it goes on from where code has put it.
  lift->GetTransform()->SetPosition({0, 0.5f, 0});
  EXPECT_TRUE(Physics::Ray({0, 5, 0}, {0, -1, 0}, 10, LayerMask::Everything()));
  // The body must keep its new place and start from rest, so the first step shows gravity alone;
  // the jump to 0.5 leaves no velocity behind.
  lift->SetKinematic(false);
  Frame();
  EXPECT_NEAR(At(lift).y, 0.5f - 0.0084f, 1e-4f);
  EXPECT_NEAR(lift->Velocity().y, -0.42f, 1e-4f);
}

TEST_F(BodyTest, CollidersChangeBodies) {
  Floor();
  RigidBody* table = Put<RigidBody>("Table", {0, 1, 0});
  auto leg = Put<BoxCollider>("Leg", {0, 0.5f, 0}, "Default", table);
  auto top = Put<BoxCollider>("Top", {0, 1.5f, 0}, "Default", table);
  Run(0.5);
  leg->GetTransform()->SetLocalPosition({0, -1.5f, 0});  // longer legs
  table->GetTransform()->SetPosition({0, 2, 0});
  Run(1);
  EXPECT_NEAR(At(top).y, 2.5f, 0.01f);
  RigidBody* other = Crate({5, 0.5f, 0});
  leg->GetTransform()->SetParent(other->GetTransform());
  leg->GetTransform()->SetLocalPosition({0, 1, 0});
  EXPECT_EQ(leg->Body(), other);
  Run(1);
  EXPECT_NEAR(At(top).y, 0.5f, 0.01f);

  // Without its body, a collider belongs to the still world.
  DestroyNow(Ref<Component>(table));
  EXPECT_EQ(top->Body(), nullptr);
  top->GetTransform()->SetPosition({0, 4, 0});
  RigidBody* ball = Ball({0, 6, 0});
  Run(2);
  EXPECT_NEAR(At(ball).y, 5, 0.01f);
}

TEST_F(BodyTest, SleepersWakeWhenTheirTileVanishes) {
  Floor();
  struct Case {
    const char* name;
    void (*act)(BoxCollider& tile);
  };
  for (Case c : {Case{"disabled", [](BoxCollider& tile) { tile.SetEnabled(false); }},
                 {"inactive", [](BoxCollider& tile) { tile.GetObject()->SetActive(false); }},
                 {"destroyed", [](BoxCollider& tile) { Destroy(tile.GetObject()); }},
                 {"moved",
                  [](BoxCollider& tile) {
                    tile.GetTransform()->SetPosition({0, 3, 8});
                  }},
                 {"smaller",
                  [](BoxCollider& tile) {
                    tile.size = {1, 0.2f, 1};
                  }},
                 {"another layer", [](BoxCollider& tile) { tile.GetObject()->SetLayer(Layers::Index("Water")); }},
                 {"a trigger", [](BoxCollider& tile) { tile.isTrigger = true; }}}) {
    // One case destroys the tile, so it is held by a Ref that can be tested before the clean-up.
    Ref<BoxCollider> tile = Box({0, 3, 0}, {1, 1, 1});
    RigidBody* crate = Crate({0, 4, 0});
    Run(2);
    // Exactly zero means the crate is at rest; one still moving would prove nothing about waking.
    EXPECT_EQ(crate->Velocity(), Vector3());
    ASSERT_NEAR(At(crate).y, 4, 0.01f) << c.name;
    c.act(*tile);
    Run(1);
    EXPECT_LT(At(crate).y, 3.9f) << c.name;
    if (tile) DestroyNow(tile->GetObject());
    DestroyNow(crate->GetObject());
  }
}

TEST_F(BodyTest, AnyWriteWakes) {
  Floor();
  struct Case {
    const char* name;
    void (*act)(RigidBody& crate);
  };
  for (Case c : {Case{"pushed",
                      [](RigidBody& crate) {
                        crate.Add({0, 5, 0}, ForceMode::VelocityChange);
                      }},
                 {"set",
                  [](RigidBody& crate) {
                    crate.SetVelocity({0, 5, 0});
                  }},
                 {"placed",
                  [](RigidBody& crate) {
                    crate.GetTransform()->SetPosition({0, 2, 0});
                  }},
                 {"sent",
                  [](RigidBody& crate) {
                    crate.MoveTo({0, 2, 0});
                  }},
                 {"gravity", [](RigidBody&) {
                    // This case must stay last, since nothing in the loop restores gravity. In
                    // five steps it lifts the crate by 0.0084 * (1 + 2 + 3 + 4 + 5) = 0.126, past
                    // the 0.05 asked for.
                    Physics::SetGravity({0, 21, 0});
                  }}}) {
    RigidBody* crate = Crate({0, 0.5f, 0});
    Run(2);
    EXPECT_EQ(crate->Velocity(), Vector3());
    c.act(*crate);
    Run(0.1);
    EXPECT_GT(At(crate).y, 0.55f) << c.name;
    DestroyNow(crate->GetObject());
  }
}

TEST_F(BodyTest, ComesBackWhereItIs) {
  Floor();
  RigidBody* crate = Crate({0, 2, 0});
  Frame();
  crate->GetObject()->SetActive(false);
  crate->GetTransform()->SetPosition({5, 3, 0});
  crate->SetVelocity({0, 4, 0});
  // While inactive, a set velocity is kept but a push is lost: x stays 5 in the first step back,
  // where the push would have added 2.
  crate->Add({100, 0, 0}, ForceMode::VelocityChange);
  Run(1);
  EXPECT_EQ(At(crate), Vector3(5, 3, 0));
  crate->GetObject()->SetActive(true);
  Frame();
  EXPECT_NEAR(Distance(At(crate), {5, 3 + 0.02f * (4 - 0.42f), 0}), 0, 1e-4f);
}

TEST_F(BodyTest, ExplosionsThrowEveryMassAlike) {
  std::vector<RigidBody*> balls = {Ball({1, 0, 0}, 0.1f), Ball({-1, 0, 0}, 0.1f), Ball({0, 0, 6}, 0.1f)};
  balls[1]->mass = 50;
  for (RigidBody* ball : balls) {
    ball->useGravity = false;
    // The strength falls off with distance to 1 - 1 / 5 = 0.8, and 1000 * 0.8 * 0.02 = 16 whatever
    // the mass. The last argument tilts the direction as if the blast came from 1 lower, hence (1,
    // 1, 0). The ball at 6 is beyond the radius of 5.
    ball->AddExplosion(1000, {0, 0, 0}, 5, 1);
  }
  Frame();
  EXPECT_NEAR(Distance(balls[0]->Velocity(), Normalized(Vector3(1, 1, 0)) * 16), 0, 1e-3f);
  EXPECT_NEAR(Distance(balls[1]->Velocity(), Normalized(Vector3(-1, 1, 0)) * 16), 0, 1e-3f);
  EXPECT_EQ(balls[2]->Velocity(), Vector3());
}

struct GravityTest : PhysicsTest {
  GravityTest() : PhysicsTest(WithContent()) {}
};

TEST_F(GravityTest, ReturnsWithTheNextScene) {
  EXPECT_EQ(Physics::Gravity(), Vector3(0, -21, 0));
  Physics::SetGravity({0, -3, 0});
  world.Start("Yard");
  EXPECT_EQ(Physics::Gravity(), Vector3(0, -21, 0));
}

// ---- Between steps

struct InterpolationTest : PhysicsTest {
  InterpolationTest() { WorldSettings::Current->headless = false; }
};

TEST_F(InterpolationTest, FramesSeeABlendAndStepsTheTruth) {
  RigidBody* ball = Ball({0, 0, 0});
  ball->useGravity = false;
  ball->interpolation = Interpolation::Interpolate;
  ball->SetVelocity({6, 0, 0});
  Hand* hand = Add<Hand>();
  float truth = 0;
  hand->act = [&] { truth = At(ball).x; };
  world.Frame(0.1);
  float last = At(ball).x;
  for (int i = 0; i < 60; ++i) {
    world.Frame(1 / 60.0);
    // Frames and steps don't line up: a frame should show 6 / 60 = 0.1 of movement, while a step
    // makes 0.12. Without blending, a frame would show whole steps or none.
    EXPECT_NEAR(At(ball).x - last, 0.1f, 0.001f);
    last = At(ball).x;
    // The remainder is the distance to the nearest multiple of 0.12, so a blended position seen
    // inside a step would fail here.
    EXPECT_NEAR(std::remainder(truth, 0.12f), 0, 0.001f);
  }

  // A placed body is shown where it was put.
  ball->GetTransform()->SetPosition({50, 0, 0});
  world.Frame(0.001);
  EXPECT_NEAR(At(ball).x, 50, 1e-3f);
  world.Frame(0.02);
  // The shown place may lie anywhere within one step of movement, from 50 to 50.12, but not on the
  // way from the old place.
  EXPECT_NEAR(At(ball).x, 50.06f, 0.07f);
}

}  // namespace
}  // namespace engine
