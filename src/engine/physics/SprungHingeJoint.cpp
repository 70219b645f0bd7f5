/*
 * Adds a damped spring to a hinge with stops. The first physics step stores the rotation against
 * the other body, or the world, as rest; later steps push the joint's own body back towards it
 * through velocity changes.
 */
#include "engine/physics/SprungHingeJoint.h"

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(SprungHingeJoint);

Joint::Form SprungHingeJoint::Measure() const {
  Form form = HingeJoint::Measure();
  form.angular[0] = {std::min(minAngle, maxAngle), std::max(minAngle, maxAngle)};
  return form;
}

Quaternion SprungHingeJoint::AgainstOther() const {
  Quaternion own = GetTransform()->Rotation();
  return connectedBody ? Inverse(connectedBody->GetTransform()->Rotation()) * own : own;
}

float SprungHingeJoint::Angle() const {
  if (!m_RestRotation) return 0;
  Quaternion turn = Inverse(*m_RestRotation) * AgainstOther();
  // Twice the half angle about the axis, brought into -180 to 180: 350 degrees become -10.
  float degrees = 2 * std::atan2(Dot(Vector3(turn.x, turn.y, turn.z), Normalized(axis)), turn.w) * kRadToDeg;
  return std::remainder(degrees, 360.0f);
}

// Solved for the end of the step, so that no spring is too stiff.
void SprungHingeJoint::OnPhysicsStep() {
  constexpr float step = Physics::kStep, kLeast = 1e-4f;
  if (!m_RestRotation) m_RestRotation = AgainstOther();
  Ref<RigidBody> body = GetObject()->Get<RigidBody>();
  if (!body || !IsHolding()) return;
  Vector3 about = GetTransform()->DirectionToWorld(Normalized(axis));
  float speed = Dot(body->AngularVelocity() - (connectedBody ? connectedBody->AngularVelocity() : Vector3()), about);
  float drag = damper + step * spring;
  // Spring and damper act on the angle and speed after the step, hence step * spring within drag.
  // With spring 100, damper 10 and a step of 0.02, drag is 12 and the divisor 1.24.
  float change = -step * (spring * Angle() * kDegToRad + drag * speed) / (1 + drag * step);
  if (std::abs(change) <= kLeast) return;  // so it may sleep
  body->AddTorque(about * change, ForceMode::VelocityChange);
  // About the hinge, not about its centre of mass.
  body->Add(Cross(about * change, body->CentreOfMass() - GetTransform()->ToWorld(anchor)), ForceMode::VelocityChange);
}

}  // namespace engine
