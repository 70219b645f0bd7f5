#include "engine/physics/Joint.h"

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Simulation.h"
#include "engine/physics/Solver.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(Joint);
REGISTER(FixedJoint);
REGISTER(HingeJoint);
REGISTER(SpringJoint);
REGISTER(ConfigurableJoint);
REGISTER(SoftJointLimitSpring);
REGISTER(SoftJointLimit);
REGISTER(JointDrive);

Joint::Joint() : m_Load(std::make_unique<JointLoad>()) {}
Joint::~Joint() = default;

void Joint::OnEnabled() { Simulation::Current->Enter(*this); }
void Joint::OnDisabled() { Simulation::Current->Leave(*this); }

void Joint::Connect(RigidBody* other) {
  Release();
  connectedBody = other;
  m_Grip = Grip::Holding;
  TakeRestPose();
  // Neither is flung by the way that a kinematic one has just come.
  if (RigidBody* own = GetObject()->Get<RigidBody>().Get()) own->m_IsPlaced = true;
  if (other) other->m_IsPlaced = true;
}

void Joint::Release() {
  Simulation::Current->Untie(*this);
  connectedBody = nullptr;
  m_Grip = Grip::Loose;
}

bool Joint::IsHolding() const { return m_Grip == Grip::Holding && !connectedBody.WasDestroyed(); }

void Joint::Begin() {
  m_Grip = connectedBody.WasDestroyed() ? Grip::Loose : Grip::Holding;
  TakeRestPose();
}

void Joint::TakeRestPose() {
  const Transform& own = *GetTransform();
  const Transform* other = connectedBody ? connectedBody->GetTransform() : nullptr;
  m_Rest = {own.Position(), own.Rotation()};
  if (other) m_Rest = {other->ToLocal(m_Rest.position), Inverse(other->Rotation()) * m_Rest.rotation};
}

// ---- What each kind holds

bool Joint::Form::IsFree() const {
  auto isFree = [](const Range& range) { return range == kFree; };
  return std::all_of(std::begin(linear), std::end(linear), isFree) &&
         std::all_of(std::begin(angular), std::end(angular), isFree);
}

Joint::Form Joint::Measure() const {
  Form form;
  form.anchor = anchor;
  form.axis = axis;
  return form;
}

Joint::Form HingeJoint::Measure() const {
  Form form = Joint::Measure();
  form.angular[0] = Form::kFree;
  return form;
}

Joint::Form SpringJoint::Measure() const {
  Form form = Joint::Measure();
  for (int i = 0; i < 3; ++i) form.linear[i] = form.angular[i] = Form::kFree;
  return form;
}

void SpringJoint::Pull(Simulation& simulation) { simulation.Pull(*this, spring, damper, tolerance); }

Joint::Form ConfigurableJoint::Measure() const {
  auto range = [](JointMotion motion, float low, float high) {
    if (motion == JointMotion::Free) return Form::kFree;
    return motion == JointMotion::Limited ? Form::Range{std::min(low, high), std::max(low, high)} : Form::Range{};
  };
  float way = std::abs(linearLimit.limit), y = std::abs(angularYLimit.limit), z = std::abs(angularZLimit.limit);
  return {{range(xMotion, -way, way), range(yMotion, -way, way), range(zMotion, -way, way)},
          {range(angularXMotion, lowAngularXLimit.limit, highAngularXLimit.limit), range(angularYMotion, -y, y),
           range(angularZMotion, -z, z)},
          anchor, axis, secondaryAxis};
}

}  // namespace engine
