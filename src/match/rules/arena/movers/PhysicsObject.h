#pragma once

#include "engine/physics/RigidBody.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/math/RandomValue.h"

namespace game {

// Moves the body of its object by velocities, so that it pushes and carries heroes.
class PhysicsObject : public Component {
  DESCRIBED(PhysicsObject, Component)

 public:
  FIELD(setCenterOfMass, bool) = false;
  FIELD(centerOfMass, Vector3);
  FIELD(setSleepThreshold, bool) = false;
  FIELD(sleepThreshold, float) = 1e-4f;

  void OnCreate() override;

 protected:
  Ref<RigidBody> rigid;
};

// The rotation that brings a body's `local` direction to `forward` and keeps `up`.
inline Quaternion Alignment(Vector3 local, Vector3 forward, Vector3 up) {
  return Look(forward, up) * Inverse(Look(local, up));
}
std::optional<Vector3> TurnBetween(Quaternion from, Quaternion to);  // the shortest: along its axis, in radians

// Spins its body, in radians per second.
class RotateRigidbody : public PhysicsObject {
  DESCRIBED(RotateRigidbody, PhysicsObject)

 public:
  FIELD(initialDelay, RandomValue);
  FIELD(angularVelocities, List<Vector3>) = {Vector3(0, 1, 0)};  // one of them is drawn
  FIELD(velocityOverTime, bool) = false;
  FIELD(velocityCurve, Curve) = Curve::Constant(1);  // multiplies it, again and again
  FIELD(duration, float) = 1;                        // of the curve

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  int index = 0;
  double startTime = 0;
};

// Keeps an axis of its body pointing in a direction of the world.
class RigidbodyAlignToRotation : public Component {
  DESCRIBED(RigidbodyAlignToRotation, Component)

 public:
  FIELD(alignmentVector, Vector3) = Vector3::Up();
  FIELD(targetVector, Vector3) = Vector3::Up();
  FIELD(forceMultiplier, float) = 20;

  void OnFirstFrame() override;
  void OnPhysicsStep() override;

 private:
  Ref<RigidBody> rigid;
};

class VelocityLimiter : public Component {
  DESCRIBED(VelocityLimiter, Component)

 public:
  FIELD(rigid, Ref<RigidBody>);  // none: its own
  FIELD(limitMaxSpeed, bool) = false;
  FIELD(maxSpeed, float) = 1;
  FIELD(limitAngularVelocity, bool) = false;
  FIELD(maxAngularVelocity, float) = 1;

  void OnCreate() override;
  void OnPhysicsStep() override;
};

}  // namespace game
