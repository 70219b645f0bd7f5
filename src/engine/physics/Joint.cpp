/*
 * Holds two bodies together, or one to the still world, by Bullet constraints and, for springs, by
 * impulses of its own. Update measures what the joint should hold now and, if that differs from
 * what it is tied with, unties it and ties it anew. The kinds differ in Measure, whose ranges Tie
 * turns into one constraint with six limits. A tied joint stands in the lists of its bodies, which
 * Contacts reads, so those lists, the two body pointers and the constraint have to change
 * together.
 */
#include "engine/physics/Joint.h"

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Convert.h"
#include "engine/physics/Physics.h"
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

namespace {

constexpr float kShareOfGap = 0.5f;  // that a step closes

}  // namespace

Joint::Joint() : m_Load(std::make_unique<JointLoad>()) {}
// Stands here because deleting the load and the constraint needs their complete types, which the
// header only declares.
Joint::~Joint() = default;

void Joint::OnEnabled() { Simulation::Current->Enter(*this); }
void Joint::OnDisabled() { Simulation::Current->Leave(*this); }

// The old tie goes first, while its bodies are still known. The rest pose is taken relative to the
// new body, so that has to be set before it. The constraint itself comes with the next Update,
// which finds the joint untied.
void Joint::Connect(RigidBody* other) {
  Release();
  connectedBody = other;
  m_Grip = Grip::Holding;
  TakeRestPose();
  // Neither is flung by the way that a kinematic one has just come.
  for (RigidBody* body : {GetObject()->Get<RigidBody>().Get(), other})
    if (body) body->ForgetWay();
}

void Joint::Release() {
  Untie();
  connectedBody = nullptr;
  m_Grip = Grip::Loose;
}

// A joint before its first Update doesn't count yet. A missing body means the still world and is
// fine; a destroyed one ends the hold.
bool Joint::IsHolding() const { return m_Grip == Grip::Holding && !connectedBody.WasDestroyed(); }

void Joint::TakeRestPose() {
  m_Rest = {GetTransform()->Position(), GetTransform()->Rotation()};
  if (!connectedBody) return;
  const Transform& other = *connectedBody->GetTransform();
  // The own pose as seen from the other body: if that is turned by 90 degrees and the own one by
  // 120 about the same axis, the rest rotation is 30.
  m_Rest = {other.ToLocal(m_Rest.position), Inverse(other.Rotation()) * m_Rest.rotation};
}

// ---- In the simulation

void Joint::Update(btDiscreteDynamicsWorld& world, btRigidBody& ground) {
  // Has to come before the body is fetched: without one, the joint would be tied to the still
  // world instead.
  if (connectedBody.WasDestroyed()) return Release();
  if (m_Grip == Grip::New) {
    m_Grip = Grip::Holding;
    TakeRestPose();
  }
  if (m_Grip == Grip::Loose) return;

  Form form = Measure();
  // With the scale in the anchor, a rescaled object gives a different form and so is tied anew.
  form.anchor *= GetTransform()->WorldScale();
  if (m_Own && m_Form == form) return;
  Untie();
  m_Form = form;
  RigidBody *own = GetObject()->Get<RigidBody>().Get(), *other = connectedBody.Get();
  // If a body isn't in yet, the joint stays untied and the next Update tries again.
  if (own && own->m_IsIn && (!other || other->m_IsIn)) Tie(*own, other, world, ground);
}

void Joint::Tie(RigidBody& own, RigidBody* other, btDiscreteDynamicsWorld& world, btRigidBody& ground) {
  m_Own = &own;
  m_Other = other;
  own.m_Joints.push_back(this);
  if (other) other->m_Joints.push_back(this);
  own.Wake();

  BodyPose rest = m_Rest;
  if (other) rest.position *= other->GetTransform()->WorldScale();
  // Bullet has a body's origin at its centre of mass, so both points are counted from there.
  m_OwnPoint = m_Form.anchor - own.m_Weight.centre;
  // Carries the anchor through the rest pose into the other body's space. A rest position of (2,
  // 0, 0) without a turn, an anchor of (0, 1, 0) and a centre of (0, 0.5, 0) give (2, 0.5, 0).
  m_OtherPoint = rest.position + rest.rotation * m_Form.anchor - (other ? other->m_Weight.centre : Vector3());
  *m_Load = {};
  // Without limits there is nothing for Bullet to hold, but the lists and points above are still
  // needed, by Contacts and by PullTogether.
  if (m_Form.IsFree()) return;

  Vector3 x = Normalized(m_Form.axis);
  if (LengthSquared(x) == 0) x = Vector3::Right();
  Vector3 z = Normalized(Cross(x, m_Form.secondaryAxis));
  // The second axis is missing or runs along x. Up replaces it unless x lies within about 26
  // degrees of the vertical, where their product would become too short.
  if (LengthSquared(z) == 0) z = Normalized(Cross(x, std::abs(x.y) < 0.9f ? Vector3::Up() : Vector3::Forward()));
  Quaternion turn = Look(z, Cross(z, x));

  // Bullet's middle angle ends at 90 degrees: one that is free to go round comes first.
  bool isWheel = m_Form.angular[1] == Form::kFree && !(m_Form.angular[0] == Form::kFree);
  // In the rest pose both frames coincide, so the limits count from there.
  auto constraint = std::make_unique<btGeneric6DofSpring2Constraint>(
      other ? *other->m_Rigid : ground, *own.m_Rigid, ToBullet(m_OtherPoint, rest.rotation * turn),
      ToBullet(m_OwnPoint, turn), isWheel ? RO_YXZ : RO_XYZ);
  for (int i = 0; i < 3; ++i) {
    const Form::Range &way = m_Form.linear[i], &angle = m_Form.angular[i];
    constraint->setLimit(i, way.low, way.high);
    constraint->setParam(BT_CONSTRAINT_STOP_ERP, kShareOfGap, i);
    // The middle angle stops a degree short of 90, the others a degree short of the half turn,
    // where an angle jumps to the other sign. A limit of 120 about y thus becomes 89 unless y is
    // free.
    float most = i == (isWheel ? 0 : 1) ? 89 : 179;
    if (angle == Form::kFree)
      constraint->setLimit(3 + i, 1, -1);
    else  // Bullet's angles run the other way round
      constraint->setLimitReversed(3 + i, std::max(angle.low, -most) * kDegToRad,
                                   std::min(angle.high, most) * kDegToRad);
  }
  constraint->setUserConstraintPtr(m_Load.get());
  m_Constraint = std::move(constraint);
  m_World = &world;
  // Bullet isn't told to keep the two from colliding, as Contacts::Meet sees to that.
  world.addConstraint(m_Constraint.get());
}

// Does no harm to a joint that isn't tied. The world holds a bare pointer, so the constraint
// leaves it before it is deleted. The bodies are woken because what held them may be gone.
void Joint::Untie() {
  if (m_Constraint) m_World->removeConstraint(m_Constraint.get());
  m_Constraint = nullptr;
  for (RigidBody* body : {m_Own, m_Other})
    if (body) {
      std::erase(body->m_Joints, this);
      body->Wake();
    }
  m_Own = m_Other = nullptr;
}

bool Joint::IsOverloaded() const { return m_Own && (m_Load->force > breakForce || m_Load->torque > breakTorque); }

// Solved for the end of the step: written as an ordinary force, a stiff spring explodes.
void Joint::PullTogether(btRigidBody& ground, float spring, float damper, float tolerance) {
  constexpr float step = Physics::kStep;
  btRigidBody &own = *m_Own->m_Rigid, &other = m_Other ? *m_Other->m_Rigid : ground;
  btVector3 ownArm = own.getWorldTransform().getBasis() * ToBullet(m_OwnPoint);
  btVector3 otherArm = other.getWorldTransform().getBasis() * ToBullet(m_OtherPoint);
  btVector3 ownAnchor = own.getWorldTransform().getOrigin() + ownArm;
  btVector3 otherAnchor = other.getWorldTransform().getOrigin() + otherArm;
  btVector3 gap = ownAnchor - otherAnchor;
  // Within the tolerance the spring rests, but the damper goes on working.
  if (gap.length() <= tolerance) gap.setZero();

  // By the end of the step the gap has changed by step * speed, so the spring acts as additional
  // damping of step * spring.
  float drag = damper + step * spring;
  btVector3 pull =
      -step * (spring * gap + drag * (own.getVelocityInLocalPoint(ownArm) - other.getVelocityInLocalPoint(otherArm)));
  // Comes before the early return, or the load of an earlier step would remain.
  m_Load->force = 0;
  if (pull.fuzzyZero()) return;
  btVector3 direction = pull.normalized();
  float lightness =
      own.computeImpulseDenominator(ownAnchor, direction) + other.computeImpulseDenominator(otherAnchor, direction);
  // The impulse changes the very speed that it was computed from, and the division accounts for
  // that. If the step were 0.02, a spring of 1000 without damper at a gap of 1, at rest and with a
  // lightness of 1, would give 20 / 1.4, about 14.3.
  pull /= 1 + drag * step * lightness;
  own.applyImpulse(pull, ownArm);
  other.applyImpulse(-pull, otherArm);
  m_Load->force = pull.length() / step;
}

// ---- What each kind holds

bool Joint::Form::IsFree() const {
  auto isFree = [](const Range& range) { return range == kFree; };
  return std::all_of(std::begin(linear), std::end(linear), isFree) &&
         std::all_of(std::begin(angular), std::end(angular), isFree);
}

// Ranges left at 0 to 0 lock all six motions. That is what a FixedJoint uses; the hinge and the
// spring loosen it.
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

Joint::Form ConfigurableJoint::Measure() const {
  auto range = [](JointMotion motion, float low, float high) {
    if (motion == JointMotion::Free) return Form::kFree;
    // Sorted, because low over high would mean free: limits of 30 and -10 become -10 to 30.
    return motion == JointMotion::Limited ? Form::Range{std::min(low, high), std::max(low, high)} : Form::Range{};
  };
  float way = std::abs(linearLimit.limit), y = std::abs(angularYLimit.limit), z = std::abs(angularZLimit.limit);
  return {{range(xMotion, -way, way), range(yMotion, -way, way), range(zMotion, -way, way)},
          {range(angularXMotion, lowAngularXLimit.limit, highAngularXLimit.limit), range(angularYMotion, -y, y),
           range(angularZMotion, -z, z)},
          anchor,
          axis,
          secondaryAxis};
}

}  // namespace engine
