/*
 * Checks the helpers that turn rigid bodies and the components that pass contact events on to a
 * receiver. RotateTowards shows in the body's angular velocity at once, while the pull of ATV1
 * shows only after Frame() has stepped the world, so it is called again before each step.
 */
#include "foundation/physics/PhysX.h"

#include "engine/physics/PhysicsTest.h"
#include "foundation/physics/CallbackInvokers.h"

namespace game {
namespace {

struct PhysXTest : PhysicsTest {};

TEST_F(PhysXTest, TurnsFromOneDirectionToAnother) {
  const Vector3 ahead(0, 0, 1), right(1, 0, 0);
  EXPECT_LT(Distance(PhysX::GetRotateTowardsVector(ahead, right), {0, 90, 0}), 1e-3f);
  EXPECT_LT(Distance(PhysX::GetRotateTowardsVector(right, ahead), {0, -90, 0}), 1e-3f);
  EXPECT_LT(Distance(PhysX::GetRotateTowardsVector(right, right), {}), 1e-3f);
  // The last argument divides the turn: 90 degrees by 2 leave 45, and the division by 90 below
  // leaves an angular velocity of 1 about y.
  EXPECT_LT(Distance(PhysX::GetRotateTowardsVector(ahead, right, 2), {0, 45, 0}), 1e-3f);
  RigidBody* body = Crate({0, 5, 0});
  body->maxAngularVelocity = 1000;
  PhysX::RotateTowards(*body, ahead, right, 90);
  EXPECT_LT(Distance(body->AngularVelocity(), {0, 1, 0}), 1e-4f);
}

TEST_F(PhysXTest, PullsAnAxisToItsTarget) {
  RigidBody* body = Crate({0, 5, 0});
  body->useGravity = false;
  // With an inertia of one about each axis, torque equals angular acceleration, so the 10 expected
  // below gives 0.2 after one step of 0.02 s.
  body->SetInertiaTensor(Vector3(1));
  PhysX::ATV1(*body, {0, 0, 1}, {0, 0, 1}, 0.1f, 1);
  // An axis already on its target and a target that is not a number must both leave the body at
  // rest.
  PhysX::ATV1(*body, {0, 0, 1}, {0, NAN, 1}, 0.1f, 1);
  Frame();
  EXPECT_EQ(body->AngularVelocity(), Vector3());
  PhysX::ATV1(*body, {0, 0, 1}, {1, 0, 0}, 0.1f, 1);
  Frame();
  EXPECT_NEAR(body->AngularVelocity().y, 10 * 0.02, 1e-3);

  for (int i = 0; i < 500; ++i) {
    // The up axis turns with the body, so it is read anew for each of the 500 steps, 10 s in all.
    PhysX::ATV1(*body, body->GetTransform()->Up(), {1, 0, 0}, 1, 3);
    Frame();
  }
  EXPECT_LT(Angle(body->GetTransform()->Up(), {1, 0, 0}), 5);
}

TEST_F(PhysXTest, ReceiversHearOfOthersContacts) {
  struct Receiver : Tracked, IOnCollisionEnterCallback, IOnTriggerExitCallback {
    std::string heard;
    void OnCollisionEnterCallback(const Contact& collision) override {
      heard += "hit " + collision.other->Name().Str();
    }
    void OnTriggerExitCallback(Collider& other) override { heard += "left " + other.Name().Str() + ", "; }
  } receiver;
  Floor();
  auto gate = Put<BoxCollider>("Gate", {0, 3, 0});
  gate->isTrigger = true;
  // The ball starts inside the gate, so an enter event reaches the invoker that has no receiver,
  // which must let it pass; then the ball falls out of the gate and onto the floor.
  Object* ball = Ball({0, 3, 0})->GetObject();
  ball->AddComponent<OnTriggerEnterCallbackInvoker>();  // without a receiver
  ball->AddComponent<OnTriggerExitCallbackInvoker>()->Set(&receiver);
  ball->AddComponent<OnCollisionEnterCallbackInvoker>()->Set(&receiver);
  Run(0.8);
  EXPECT_EQ(receiver.heard, "left Gate, hit Box");
}

}  // namespace
}  // namespace game
