/*
 * Makes a body chase a moving target through velocities and torque. The base class turns the gap
 * to TargetPosition into a velocity in each physics step; derived classes supply that point from a
 * transform or from a path. The path follower must advance pathPosition before it calls the base
 * step, so that the body chases the new point.
 */
#include "match/rules/arena/movers/RigidbodyFollowPosition.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(RigidbodyFollowPosition);
REGISTER(RigidbodyFollowTransform);
REGISTER(RigidbodyFollowSplinePath);

namespace {

Vector3 RectifyAngleDifference(Vector3 degrees) {
  for (int axis = 0; axis < 3; ++axis)
    if (degrees[axis] > 180) degrees[axis] -= 360;
  return degrees;
}

}  // namespace

void RigidbodyFollowPosition::OnCreate() {
  rigid = Get<RigidBody>();
  if (setCenterOfMass) rigid->SetCentreOfMass(centerOfMass);
  if (!IsEnabled()) rigid->SetKinematic(true);  // a segment was created first
}

void RigidbodyFollowPosition::OnEnabled() {
  if (!Mechanism::IsShownOnly()) rigid->SetKinematic(false);
}

void RigidbodyFollowPosition::OnDisabled() {
  if (rigid) rigid->SetKinematic(true);
}

void RigidbodyFollowPosition::OnPhysicsStep() {
  // A share of 1 closes the whole gap in one step: 0.1 units in a step of 0.02 seconds needs a
  // speed of 5. Clamping the share prevents overshoot.
  if (followPosition)
    rigid->SetVelocity((TargetPosition() - GetTransform()->Position()) * (Clamp01(lerpPositionSpeed) / float(kStep)));
}

void RigidbodyFollowTransform::OnPhysicsStep() {
  // This must come before the base step, which reads the target's position.
  if (!target) return;
  RigidbodyFollowPosition::OnPhysicsStep();
  if (!followRotation) return;
  const Transform& own = *GetTransform();
  const Vector3 up = target->Up();
  const bool pointsLeft = Dot(own.Forward(), Cross(up, target->Forward())) < 0;
  // Angle has no sign of its own; the side on which the body's forward lies supplies it.
  const float angle = Angle(target->Rotation(), own.Rotation()) * (pointsLeft ? -1.0f : 1.0f);
  const Vector3 tilt = RectifyAngleDifference(EulerAngles(FromTo(own.Up(), up)));
  const Vector3 twist = RectifyAngleDifference(EulerAngles(AngleAxis(angle, up)));
  // The present spin is subtracted because a velocity change adds to it; what remains is the
  // wanted spin.
  rigid->AddTorque(tilt - twist * followRotationSpeed - rigid->AngularVelocity(), ForceMode::VelocityChange);
}

void RigidbodyFollowSplinePath::SetPathPosition(float value) {
  // Only values beyond 0 and 1 end a pass, so reaching exactly 1 does not count yet. A yoyo then
  // reverses, while other types begin again at 0.
  const bool endsPass = value < 0 || value > 1, startsOver = endsPass && loopType != LoopType::Yoyo;
  pathPosition = startsOver ? 0 : target->Standardize(value, positionUnits);
  if (!endsPass) return;
  moveSign = startsOver ? 1 : -moveSign;
  ++CurentLoops;
}

void RigidbodyFollowSplinePath::Play() {
  const bool isOnItsWay = pathPosition > 0 && pathPosition < 1 && CurentLoops != loops;
  if (!isOnItsWay) Restart();
}

void RigidbodyFollowSplinePath::Restart() {
  SetPathPosition(0);
  CurentLoops = 0;
}

void RigidbodyFollowSplinePath::OnPhysicsStep() {
  if (followPosition && (CurentLoops < loops || loops < 0))
    SetPathPosition(pathPosition + float(kStep) / duration * moveSign);
  // The chase goes on after the last pass, so the body is held at its final point.
  RigidbodyFollowPosition::OnPhysicsStep();
}

}  // namespace game
