/*
 * Checks that joints hold, limit, spring back, break and let go as they are told. Many tests use a
 * limb whose joint sits at the origin of its object, tied to a held body or to the still world.
 * They drive it by speed, torque or force and then read how far it turned or moved. A joint ties
 * in the next step and takes its rest pose there, so several tests run one frame before they push
 * anything.
 */
#include "PhysicsTest.h"
#include "engine/physics/SprungHingeJoint.h"

namespace engine {
namespace {

// Ties its object to the first body that touches it. Contacts with bare colliders are passed over,
// as there is no body to hold. The joint component outlives a release, so joint stays set and a
// later touch does not grab again.
class Grabber : public Component {
  DESCRIBED(Grabber, Component)

 public:
  Ref<FixedJoint> joint;
  void OnContactBegin(const Contact& contact) override {
    if (joint || !contact.otherBody) return;
    joint = GetObject()->AddComponent<FixedJoint>();
    joint->Connect(contact.otherBody);
  }
};
REGISTER(Grabber);

struct JointTest : PhysicsTest {
  RigidBody* Held(Vector3 position) {  // stands in the air until told otherwise
    RigidBody* body = Ball(position, 0.2f);
    body->SetKinematic(true);
    return body;
  }
  // A limb with its joint at the origin, free to fall about it.
  template <class Kind>
  Kind* Limb(RigidBody* other, Vector3 centre = {0, -1, 0}) {
    // The object itself stays at the origin and only its sphere moves to the centre given, so the
    // weight lies off the joint and gravity can swing it. With a centre of {} there is no lever
    // and gravity does not turn it.
    auto limb = Put<SphereCollider>("Limb", {0, 0, 0});
    limb->radius = 0.1f;
    limb->center = centre;
    // The same about each axis, in place of what so small a sphere would give.
    limb->GetObject()->AddComponent<RigidBody>()->SetInertiaTensor(Vector3(0.5f));
    Kind* joint = limb->GetObject()->template AddComponent<Kind>();
    // Null ties the limb to the still world.
    joint->connectedBody = other;
    return joint;
  }
  static float Turned(const Component* limb, Vector3 axis) {
    // Shifting the components gives a vector at right angles to a coordinate axis: {1, 0, 0}
    // becomes {0, 0, 1}. It would not do for a slanted axis, as {1, 1, 1} becomes itself.
    Vector3 across(axis.y, axis.z, axis.x);
    return SignedAngle(across, limb->GetTransform()->Rotation() * across, axis);
  }
};

TEST_F(JointTest, AHandHoldsACrateAndLetsGo) {
  RigidBody* hand = Held({0, 3, 0});
  RigidBody* crate = Crate({0, 2.2f, 0});
  // The crate's top is at 2.7 and the ball's underside at 2.8, so they touch once the crate has
  // risen to 2.3. A step at this speed is up to 0.08 long, which leaves it near 2.35.
  crate->SetVelocity({0, 4, 0});
  Grabber* grabber = hand->GetObject()->AddComponent<Grabber>();
  Run(1);
  ASSERT_TRUE(grabber->joint);
  EXPECT_TRUE(grabber->joint->IsHolding());
  float height = At(crate).y;
  EXPECT_NEAR(height, 2.35f, 0.1f);

  // It stays through deactivation, where it is.
  crate->GetObject()->SetActive(false);
  Run(0.1);
  crate->GetObject()->SetActive(true);
  Run(1);
  EXPECT_NEAR(At(crate).y, height, 0.01f);

  // Held things pass through the hand that holds them, and meet it again afterwards.
  Collider* own = hand->GetObject()->Get<Collider>().Get();
  // The ball now reaches down to 2, far into the crate, whose top is near 2.85. If the two still
  // collided, the crate would be pushed away.
  hand->GetObject()->Get<SphereCollider>()->radius = 1;
  Run(0.2);
  EXPECT_NEAR(At(crate).y, height, 0.01f);
  own->GetObject()->Get<SphereCollider>()->radius = 0.2f;
  // Lifted clear above the hand before the release, so that it falls back onto it. It comes to
  // rest at 3 + 0.2 + 0.5 = 3.7.
  crate->GetTransform()->SetPosition({0, 4, 0});
  grabber->joint->Release();
  EXPECT_FALSE(grabber->joint->IsHolding());
  Run(1);
  EXPECT_NEAR(At(crate).y, 3.7f, 0.02f);

  grabber->joint->Connect(crate);
  // The joint must notice that the body it holds is gone. The hand then falls freely from 3 to
  // below 0.
  DestroyNow(crate->GetObject());
  EXPECT_FALSE(grabber->joint->IsHolding());
  hand->SetKinematic(false);
  Run(1);
  EXPECT_LT(At(hand).y, 0);
}

TEST_F(JointTest, ANewJointTiesInTheNextStep) {
  auto bound = Limb<FixedJoint>(nullptr, {}), loose = Limb<FixedJoint>(nullptr, {});
  EXPECT_FALSE(bound->IsHolding());
  // Released before its first step, it never ties itself to the world and falls.
  loose->Release();
  // Moved before the step as well, so it is tied at its new place and not where it was made.
  bound->GetTransform()->SetPosition({5, 0, 0});
  Run(1);
  EXPECT_TRUE(bound->IsHolding());
  EXPECT_NEAR(Distance(At(bound), {5, 0, 0}), 0, 1e-3f);
  EXPECT_LT(At(loose).y, -5);

  // Holding the still world, it never lets go because of a missing body.
  loose->Connect(nullptr);
  // It has been falling for a second, and that speed has to go before it is held here.
  loose->GetObject()->Get<RigidBody>()->SetVelocity({});
  Vector3 place = At(loose);
  Run(1);
  EXPECT_NEAR(Distance(At(loose), place), 0, 1e-3f);
}

// Each limb is pushed hard both ways about each axis of its joint.
TEST_F(JointTest, LimitsHoldOnTheRightSide) {
  struct Case {
    int axis;
    float push, reaches;
  };
  // Only x has different limits on its two sides, so a mix-up of signs shows there. About y the
  // limb spins round its own length with no lever, so 0.1 is enough where x and z take 5.
  for (Case c : {Case{0, 5, 120}, {0, -5, -10}, {1, 0.1f, 30}, {1, -0.1f, -30}, {2, 5, 45}, {2, -5, -45}}) {
    auto joint = Limb<ConfigurableJoint>(Held({}));
    RigidBody* body = joint->GetObject()->Get<RigidBody>().Get();
    body->useGravity = false;
    joint->xMotion = joint->yMotion = joint->zMotion = JointMotion::Locked;
    JointMotion* motions[] = {&joint->angularXMotion, &joint->angularYMotion, &joint->angularZMotion};
    for (int i = 0; i < 3; ++i) *motions[i] = i == c.axis ? JointMotion::Limited : JointMotion::Locked;
    joint->lowAngularXLimit.limit = -10;
    joint->highAngularXLimit.limit = 120;
    joint->angularYLimit.limit = 30;
    joint->angularZLimit.limit = 45;
    Vector3 axis;
    axis[c.axis] = 1;
    for (int i = 0; i < 150; ++i) {
      // Pushed again in each frame, so the limb is still leaning on its limit when it is measured.
      body->AddTorque(axis * c.push);
      Frame();
    }
    EXPECT_NEAR(Turned(joint, axis), c.reaches, 2) << "axis " << c.axis;
    EXPECT_NEAR(Length(At(joint)), 0, 0.02f);
    // The next limb is put at the same place.
    DestroyNow(joint->GetObject());
  }
}

TEST_F(JointTest, AxesAreTheJointsOwn) {
  // x of the joint is z of the limb: it may swing sideways only, and only to one side.
  auto joint = Limb<ConfigurableJoint>(nullptr, {0, 1, 0});
  joint->axis = {0, 0, 1};
  joint->secondaryAxis = {0, 1, 0};
  joint->xMotion = joint->yMotion = joint->zMotion = JointMotion::Locked;
  joint->angularYMotion = joint->angularZMotion = JointMotion::Locked;
  joint->angularXMotion = JointMotion::Limited;
  joint->highAngularXLimit.limit = 90;
  RigidBody* body = joint->GetObject()->Get<RigidBody>().Get();
  Frame();
  // The weight is on top, so a push towards +x turns the limb below 0 about z, where it may not
  // go. The part along z strains the locked axes at the same time.
  body->SetVelocity({1, 0, 1});
  Run(0.5);
  EXPECT_NEAR(Angle(joint->GetTransform()->Rotation(), {}), 0, 2);
  // Towards -x the angle grows. Gravity then pulls the weight down until it lies on its side at
  // 90.
  body->SetVelocity({-1, 0, 1});
  Run(2);
  EXPECT_NEAR(Turned(joint, {0, 0, 1}), 90, 2);
  joint->angularXMotion = JointMotion::Free;  // changes are taken over, the rest pose stays
  // At 90 gravity has its full lever, so without the limit the limb falls on at once.
  Run(0.3);
  EXPECT_GT(Turned(joint, {0, 0, 1}), 120);
}

TEST_F(JointTest, HingesAndWheelsGoRound) {
  auto hinge = Limb<HingeJoint>(nullptr, {});
  auto wheel = Limb<ConfigurableJoint>(nullptr, {});
  wheel->GetTransform()->SetPosition({5, 0, 0});
  wheel->xMotion = wheel->yMotion = wheel->zMotion = JointMotion::Locked;
  // The turn about y is left as it is, and that is the axis the wheel spins on.
  wheel->angularXMotion = wheel->angularZMotion = JointMotion::Locked;
  struct Case {
    Joint* joint;
    Vector3 axis;
  };
  Frame();
  for (Case c : {Case{hinge, {1, 0, 0}}, {wheel, {0, 1, 0}}}) {
    RigidBody* body = c.joint->GetObject()->Get<RigidBody>().Get();
    // Without drag the speed of 5 has to last. In 100 frames of 0.02 s that is 10 radians, more
    // than once round, so a hidden stop would show.
    body->angularDrag = 0;
    body->SetAngularVelocity(c.axis * 5);
    for (int i = 0; i < 100; ++i) {
      Frame();
      // The axis must point the same way throughout, or the body wobbles as it turns.
      EXPECT_NEAR(Distance(c.joint->GetTransform()->DirectionToWorld(c.axis), c.axis), 0, 0.01f);
    }
    EXPECT_NEAR(Dot(body->AngularVelocity(), c.axis), 5, 0.05f) << c.joint->Info().name;
  }
}

TEST_F(JointTest, ASprungHingeStopsAtItsLimitsAndSwingsBack) {
  auto flap = Limb<SprungHingeJoint>(nullptr, {});
  flap->minAngle = -20;
  flap->maxAngle = 50;
  flap->spring = 30;
  flap->damper = 5;
  RigidBody* body = flap->GetObject()->Get<RigidBody>().Get();
  // Above the 13 that the flap is started with below, so that this cap does not slow it.
  body->maxAngularVelocity = 30;
  Frame();
  // 13 radians a second are about 745 degrees, or 14.9 in a step of 0.02 s. That is as far as the
  // flap can overshoot, hence the 15 allowed below.
  for (auto [speed, limit] : {std::pair(13.f, 50.f), {-13.f, -20.f}}) {
    body->SetAngularVelocity({speed, 0, 0});
    float farthest = 0;
    for (int i = 0; i < 150; ++i) {
      Frame();
      EXPECT_NEAR(flap->Angle(), Turned(flap, {1, 0, 0}), 0.5f);
      // Compared by size but kept with its sign, so that one test serves both the limit of 50 and
      // that of -20.
      if (std::abs(flap->Angle()) > std::abs(farthest)) farthest = flap->Angle();
    }
    EXPECT_NEAR(farthest, limit, 15);  // a step's way beyond it at the most
    EXPECT_NEAR(flap->Angle(), 0, 1);
  }
}

TEST_F(JointTest, ASprungHingeIsAsStiffWhereverItsWeightLies) {
  auto flap = Limb<SprungHingeJoint>(nullptr);  // a metre from the hinge
  flap->spring = 400;
  flap->damper = 30;
  RigidBody* body = flap->GetObject()->Get<RigidBody>().Get();
  body->useGravity = false;
  Frame();
  // Turned only after the frame that tied it, so this is 40 degrees away from rest and not a new
  // rest pose.
  flap->GetTransform()->SetRotation(Euler(40, 0, 0));
  Run(0.25);
  EXPECT_NEAR(flap->Angle(), 0, 2);
}

TEST_F(JointTest, ASpringKeepsTheBallAtAMovingAnchor) {
  Floor();
  RigidBody* ball = Ball({0, 0.3f, 0}, 0.3f);
  Object* anchor = NewObject("joint");
  anchor->GetTransform()->SetPosition(At(ball));
  RigidBody* body = anchor->AddComponent<RigidBody>();
  body->SetKinematic(true);
  auto joint = anchor->AddComponent<SpringJoint>();
  joint->spring = joint->damper = 2000;
  joint->Connect(ball);
  joint->anchor = {};
  float farthest = 0;
  for (int i = 0; i < 200; ++i) {
    float angle = float(i) * 0.03f;
    // A circle of radius 3 that begins where the ball lies. Each frame moves the anchor 0.09 on,
    // which is 4.5 m/s.
    body->MoveTo({3 * std::sin(angle), 0.3f, 3 - 3 * std::cos(angle)});
    Frame();
    farthest = std::max(farthest, Distance(At(ball), At(anchor->GetTransform())));
  }
  EXPECT_LT(farthest, 0.05f);
  joint->Release();
  Run(0.2);
  // Let go, the ball keeps its speed while the anchor is no longer moved, and so they part.
  EXPECT_GT(Distance(At(ball), At(anchor->GetTransform())), 0.3f);
}

TEST_F(JointTest, BreaksUnderTooMuch) {
  struct Case {
    const char* name;
    float force, torque, pull;
    bool breaks;
  };
  // A kilogram hangs 1 m to the side of its joint: it weighs 21 and turns with 21.
  for (Case c : {Case{"holds", 30, 30, 0, false},
                 {"force", 18, 1000, 0, true},
                 {"torque", 1000, 18, 0, true},
                 {"pulled", 100, 1000, 200, true},
                 {"pulled less", 100, 1000, 50, false}}) {
    Ref<FixedJoint> joint = Limb<FixedJoint>(nullptr, {1, 0, 0});
    // Kept apart from the joint, which is gone once it breaks and can no longer be asked for its
    // object.
    Ref<RigidBody> body = joint->GetObject()->Get<RigidBody>();
    joint->breakForce = c.force;
    joint->breakTorque = c.torque;
    for (int i = 0; i < 50; ++i) {
      body->Add({c.pull, 0, 0});
      Frame();
    }
    EXPECT_EQ(!joint, c.breaks) << c.name;
    // A limb that broke loose has fallen, while one that held is still at 0.
    EXPECT_EQ(At(body.Get()).y < -1, c.breaks) << c.name;
    DestroyNow(body->GetObject());
  }
}

TEST_F(JointTest, SleepersFollowWhatHoldsThem) {
  RigidBody* hook = Held({0, 3, 0});
  RigidBody* crate = Crate({0, 1, 0});
  crate->GetObject()->AddComponent<FixedJoint>()->connectedBody = hook;
  // Two seconds of hanging still give the crate time to fall asleep. The hook's move must wake it
  // and take it along, from 1 to 1.5.
  Run(2);
  hook->MoveTo({0, 3.5f, 0});
  Run(0.5);
  EXPECT_NEAR(At(crate).y, 1.5f, 0.01f);
}

TEST_F(JointTest, ConnectingFlingsNothing) {
  RigidBody* puller = Put<RigidBody>("Puller", {5, 0, 0});
  puller->SetKinematic(true);
  RigidBody* ball = Ball({0.5f, 0, 0});
  ball->useGravity = false;
  auto joint = puller->GetObject()->AddComponent<FixedJoint>();
  // Without this the joint would tie the puller to the world in the next step.
  joint->Release();
  puller->GetTransform()->SetPosition({0, 0, 0});
  Run(0.1);
  // A jump of half a metre just before connecting. Taken as the speed of one step it would be 25
  // m/s, and the ball must not get any of it.
  puller->GetTransform()->SetPosition({0.5f, 0, 0});
  joint->Connect(ball);
  Run(0.1);
  EXPECT_NEAR(Distance(At(ball), {0.5f, 0, 0}), 0, 1e-3f);

  // But what it is asked for afterwards counts.
  joint->Connect(ball);
  // 0.05 in a step of 0.02 s is a speed of 2.5, and the ball arrives in the same step.
  puller->MoveTo({0.55f, 0, 0});
  Frame();
  EXPECT_NEAR(puller->Velocity().x, 2.5f, 1e-3f);
  EXPECT_NEAR(At(ball).x, 0.55f, 1e-3f);
}

}  // namespace
}  // namespace engine
