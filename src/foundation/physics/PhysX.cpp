/*
 * Works out the spin or torque that brings one direction towards another.
 */
#include "foundation/physics/PhysX.h"

namespace game {
namespace {

// Takes angles from 0 to 360 to the shorter way round: 350 becomes -10.
Vector3 RectifyAngleDifference(Vector3 angdiff) {
  return Vector3::Each([](float angle) { return angle > 180 ? angle - 360 : angle; }, angdiff);
}

}  // namespace

Vector3 PhysX::GetRotateTowardsVector(Vector3 fromDirection, Vector3 toDirection, float speed) {
  float lookAngle = Angle(Look(fromDirection), Look(toDirection));
  // The angle alone has no side, so the cross product with the vertical gives its sign.
  if (Dot(fromDirection, Cross(Vector3::Up(), toDirection)) < 0) lookAngle = -lookAngle;
  Vector3 wholeTurn = EulerAngles(FromTo(fromDirection, toDirection));
  Vector3 levelTurn = EulerAngles(AngleAxis(lookAngle, Vector3::Up()));
  return (RectifyAngleDifference(wholeTurn) - RectifyAngleDifference(levelTurn)) / (2 * speed);
}

void PhysX::ATV1(RigidBody& rigid, Vector3 alignmentVector, Vector3 targetVector, float stability, float speed) {
  Vector3 spin = rigid.AngularVelocity();
  // Turns the axis ahead by the current spin, which damps the swing.
  Vector3 ahead = AngleAxis(Length(spin) * kRadToDeg * stability / speed, spin) * alignmentVector;
  Vector3 torque = Cross(ahead, targetVector * 10) * (speed * speed);
  // Dividing by speed can give NaN or infinity, which must not reach the body.
  if (IsFinite(torque)) rigid.AddTorque(torque);
}

}  // namespace game
