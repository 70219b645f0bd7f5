/*
 * Keeps what code asks of a body until the next step, and works out how its mass is spread.
 * Setters turn away numbers that aren't finite, store the rest in members and mark the body as
 * woken; Simulation's Push, or Carry for a kinematic body, then takes up the requests. Weigh adds
 * up the filled shapes of the solid colliders, both for the getters here and for Simulation when
 * it builds the Bullet body.
 */
#include "engine/physics/RigidBody.h"

#include <btBulletDynamicsCommon.h>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/Simulation.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(RigidBody);

RigidBody::RigidBody() = default;
RigidBody::~RigidBody() = default;

void RigidBody::OnEnabled() { Simulation::Current->Enter(*this); }
void RigidBody::OnDisabled() { Simulation::Current->Leave(*this); }
void RigidBody::OnMoved() { Simulation::Current->MarkMoved(*this); }

// What isn't finite never reaches the simulation.
bool RigidBody::Accepts(bool isFinite) {
  if (!isFinite && !std::exchange(m_ToldOfFault, true))
    Log::Error("\"" + Name() + "\" was given a number that isn't finite. It keeps what it had.");
  return isFinite;
}

void RigidBody::SetKinematic(bool kinematic) {
  if (isKinematic == kinematic) return;
  isKinematic = kinematic;
  // Carry works out a kinematic body's velocity itself and forces don't apply to it, so nothing of
  // the old mode may linger. The placed mark makes Carry take the next step as a jump, which gives
  // no speed.
  m_Velocity = m_AngularVelocity = {};
  m_Linear = m_Angular = {};
  m_IsPlaced = true;
  Wake();
}

// Code may have moved a kinematic body since the last step: that no longer counts as its velocity.
void RigidBody::ForgetWay() {
  if (isKinematic && !m_IsBetweenSteps) m_Now = {GetTransform()->Position(), GetTransform()->Rotation()};
}

void RigidBody::SetVelocity(Vector3 velocity) {
  if (isKinematic || !Accepts(IsFinite(velocity))) return;
  m_Velocity = velocity;
  Wake();
}

void RigidBody::SetAngularVelocity(Vector3 velocity) {
  if (isKinematic || !Accepts(IsFinite(velocity))) return;
  m_AngularVelocity = velocity;
  Wake();
}

void RigidBody::Collect(Changes& changes, Vector3 force, ForceMode mode) {
  if (isKinematic || !GetObject()->IsActiveInHierarchy() || !Accepts(IsFinite(force))) return;
  switch (mode) {
    case ForceMode::Force:
      // Lasting pushes count for the length of one step. Push later divides the impulse by the
      // mass but adds the velocity as it is: with mass 2, a Force of 10 gives 5 * kStep, an
      // Acceleration of 10 gives 10 * kStep.
      changes.impulse += force * Physics::kStep;
      break;
    case ForceMode::Impulse:
      changes.impulse += force;
      break;
    case ForceMode::Acceleration:
      changes.velocity += force * Physics::kStep;
      break;
    case ForceMode::VelocityChange:
      changes.velocity += force;
      break;
  }
  Wake();
}

void RigidBody::Add(Vector3 force, ForceMode mode) { Collect(m_Linear, force, mode); }
void RigidBody::AddTorque(Vector3 torque, ForceMode mode) { Collect(m_Angular, torque, mode); }
void RigidBody::AddLocalTorque(Vector3 torque, ForceMode mode) {
  AddTorque(GetTransform()->DirectionToWorld(torque), mode);
}

void RigidBody::AddExplosion(float strength, Vector3 centre, float radius, float lift) {
  Vector3 own = CentreOfMass();
  float distance = Distance(own, centre);
  // Put this way round, it also turns away a distance that isn't a number, and a radius of zero
  // before the division.
  if (!(distance < radius)) return;
  Vector3 away = Normalized(own - centre + Vector3::Up() * lift);
  // Fades in a straight line: strength 8 at distance 1 of radius 4 gives 8 * (1 - 0.25) = 6.
  Add(away * (strength * (1 - distance / radius)), ForceMode::Acceleration);
}

void RigidBody::MoveTo(Vector3 position) {
  if (!Accepts(IsFinite(position))) return;
  m_MoveTo = position;
  Wake();
}

void RigidBody::TurnTo(Quaternion rotation) {
  if (!Accepts(IsFinite(rotation))) return;
  m_TurnTo = Normalized(rotation);
  Wake();
}

// ---- Mass

std::vector<Collider*> RigidBody::FindSolids(FunctionRef<bool(const Collider&)> counts) const {
  std::vector<Collider*> solids;
  VisitComponents(*GetObject(), Where::Children, WithInactive, [&](Component& component) {
    auto* collider = dynamic_cast<Collider*>(&component);
    if (collider && !collider->isTrigger && counts(*collider)) solids.push_back(collider);
    return false;
  });
  return solids;
}

// Also of an inactive body, and of colliders whose hooks have yet to come.
RigidBody::Weight RigidBody::Weigh() const {
  // Asks Body() instead of reading m_Body, which Simulation fills in later. Comparing active
  // states lets an inactive body count its colliders, while an active one leaves out inactive
  // children.
  return Weigh(FindSolids([this](const Collider& collider) {
    return collider.IsEnabled() && !collider.IsEnding() && collider.Body() == this &&
           collider.GetObject()->IsActiveInHierarchy() == GetObject()->IsActiveInHierarchy();
  }));
}

RigidBody::Weight RigidBody::Weigh(std::span<Collider* const> solids) const {
  struct Part {
    Solid solid;
    BodyPose pose;
  };
  std::vector<Part> parts;
  float volume = 0;
  Vector3 centre;
  for (const Collider* collider : solids) {
    Part part{Fill(collider->Measure()), Simulation::PoseIn(*this, *collider)};
    part.pose.position += part.pose.rotation * part.solid.centre;
    volume += part.solid.volume;
    // By volume, as if the parts were equally dense: volumes 1 at x = 0 and 3 at x = 4 put the
    // centre at x = 3.
    centre += part.pose.position * part.solid.volume;
    parts.push_back(part);
  }
  Weight weight{m_OwnCentre.value_or(volume > 0 ? centre / volume : Vector3()), m_OwnInertia.value_or(Vector3(1))};
  if (m_OwnInertia || volume <= 0) return weight;

  weight.inertia = {};
  for (const Part& part : parts) {
    Vector3 away = part.pose.position - weight.centre;
    // The parallel axis rule for one kilogram: a part 2 away along x adds nothing about x, and 4
    // about y and z.
    Vector3 inertia = Vector3(LengthSquared(away)) - away * away;
    for (int axis = 0; axis < 3; ++axis) {
      Vector3 unit;
      unit[axis] = 1;
      unit = part.pose.rotation * unit;
      // Turns the part's own inertia into the body's axes and keeps the diagonal; a quarter turn
      // about z swaps its x and y.
      inertia += unit * unit * part.solid.inertia[axis];
    }
    weight.inertia += inertia * (SoundMass() * part.solid.volume / volume);
  }
  return weight;
}

Vector3 RigidBody::InertiaTensor() const { return Weigh().inertia; }

void RigidBody::SetInertiaTensor(Vector3 inertia) {
  if (!Accepts(IsFinite(inertia))) return;
  // Bullet takes a zero for an axis that nothing can turn.
  m_OwnInertia = Max(inertia, Vector3(1e-6f));
  m_IsBuilt = false;
  Wake();
}

Vector3 RigidBody::CentreOfMass() const {
  return GetTransform()->Position() + GetTransform()->Rotation() * Weigh().centre;
}

void RigidBody::SetCentreOfMass(Vector3 local) {
  if (!Accepts(IsFinite(local))) return;
  m_OwnCentre = local;
  m_IsBuilt = false;
  Wake();
}

}  // namespace engine
