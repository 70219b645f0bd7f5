/*
 * Steers rigid bodies in each physics step: one component spins its body, one turns an axis
 * towards a direction, and one caps speeds. They set velocities rather than poses, and leave the
 * movement itself to the physics engine.
 */
#include "match/rules/arena/movers/PhysicsObject.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(PhysicsObject);
REGISTER(RotateRigidbody);
REGISTER(RigidbodyAlignToRotation);
REGISTER(VelocityLimiter);

void PhysicsObject::OnCreate() {
  rigid = Get<RigidBody>();
  if (setCenterOfMass) rigid->SetCentreOfMass(centerOfMass);
  if (setSleepThreshold) rigid->sleepThreshold = sleepThreshold;
}

std::optional<Vector3> TurnBetween(Quaternion from, Quaternion to) {
  auto [angle, axis] = ToAngleAxis(to * Inverse(from));
  if (!IsFinite(axis)) return {};
  // Angles above 180 go the other way round, so 270 degrees becomes -90, about -1.57 radians. No
  // turn at all may leave no finite axis, and then the result is empty.
  return Normalized(axis) * ((angle > 180 ? angle - 360 : angle) * kDegToRad);
}

void RotateRigidbody::OnCreate() {
  PhysicsObject::OnCreate();
  startTime = Clock::Now() + initialDelay.Value();
  index = Random::Int(0, angularVelocities.Count());
}

void RotateRigidbody::OnPhysicsStep() {
  if (Clock::Now() < startTime || angularVelocities.IsEmpty()) return;
  const bool varies = velocityOverTime && duration > 0;
  // The curve repeats from startTime: with a duration of 4, it is read at 0.5 after 10 seconds,
  // since 10 modulo 4 is 2.
  float pace = varies ? velocityCurve.Evaluate(float(std::fmod(Clock::Now() - startTime, duration)) / duration) : 1;
  rigid->SetAngularVelocity(angularVelocities[index] * pace);
}

void RigidbodyAlignToRotation::OnFirstFrame() { rigid = Get<RigidBody>(); }

void RigidbodyAlignToRotation::OnPhysicsStep() {
  // Speed is proportional to the angle left, so the body slows as it nears its aim: 0.1 radians
  // times 20 gives 2 radians per second.
  if (auto turn = TurnBetween(GetTransform()->Rotation(), Alignment(alignmentVector, targetVector, Vector3::Up())))
    rigid->SetAngularVelocity(*turn * forceMultiplier);
}

void VelocityLimiter::OnCreate() {
  if (!rigid) rigid = Get<RigidBody>();
  if (limitAngularVelocity) rigid->maxAngularVelocity = maxAngularVelocity;
}

void VelocityLimiter::OnPhysicsStep() {
  if (net::NetworkServer::IsActive() && limitMaxSpeed && Length(rigid->Velocity()) > maxSpeed)
    rigid->SetVelocity(ClampLength(rigid->Velocity(), maxSpeed));
}

}  // namespace game
