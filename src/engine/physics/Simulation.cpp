/*
 * Keeps Bullet's world in line with the engine's objects and runs it one fixed step at a time.
 * Changes land in two lists, of colliders and of bodies, which TakeOver works off before a step, a
 * query or a blend; solid colliders become parts of their body, the rest objects of their own.
 * Step then hands Bullet the velocities, lets it move everything, and Settle writes the results to
 * the transforms. m_IsWriting marks those writes, so that they aren't mistaken for moves by code.
 * Between steps the transforms may show a blend, which is taken back before the next step.
 */
#include "engine/physics/Simulation.h"

#include <btBulletDynamicsCommon.h>

#include "engine/base/Prefetch.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Convert.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/Solver.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr float kFarthestMove = 1;  // of a kinematic body in a step; beyond, it is only placed
constexpr float kRestTime = 0.5f;
constexpr Vector3 kGravity{0, -21, 0};

// One for the whole process.
[[maybe_unused]] const float s_Margin = gContactBreakingThreshold = Contacts::kMargin;

// But for rounding.
bool IsSame(const BodyPose& a, const BodyPose& b) {
  // A quaternion and its negative are the same turn, so both are brought to one sign first.
  float turn = std::copysign(1.0f, Dot(a.rotation, b.rotation));
  float difference = 0;
  for (int i = 0; i < 4; ++i) difference += std::abs(a.rotation[i] - b.rotation[i] * turn);
  return Distance(a.position, b.position) < 1e-4f && difference < 1e-4f;
}

Vector3 SpinBetween(Quaternion from, Quaternion to) {
  auto [degrees, axis] = ToAngleAxis(to * Inverse(from));
  // Takes the short way round: 270 degrees become -90.
  if (degrees > 180) degrees -= 360;
  return axis * (degrees * kDegToRad / Physics::kStep);
}

Vector3 WithoutFixedAxes(Vector3 v, int fixed) {
  // The lowest three bits stand for x, y and z. Constraints of 66 are 2 + 64: shifted by 1 for
  // positions, the lowest bit is set and x is fixed; shifted by 4 for rotations, 4 is left and z
  // is fixed.
  return {fixed & 1 ? 0 : v.x, fixed & 2 ? 0 : v.y, fixed & 4 ? 0 : v.z};
}

BodyPose PoseOf(const Transform& transform) { return {transform.Position(), transform.Rotation()}; }
bool IsFinite(const BodyPose& pose) { return engine::IsFinite(pose.position) && engine::IsFinite(pose.rotation); }

// What a step visits has left the processor's cache since the last one.
template <class T, class Work>
void ForEach(const std::vector<T*>& items, Work work) {
  constexpr size_t kAhead = 4;
  for (size_t i = 0; i < items.size(); ++i) {
    // Two stages, as the transform and the object are reached through the item: the item is
    // fetched eight places ahead, what it points to four ahead.
    if (i + 2 * kAhead < items.size()) Prefetch(*items[i + 2 * kAhead]);
    if (i + kAhead < items.size()) {
      Prefetch(*items[i + kAhead]->GetTransform());
      Prefetch(*items[i + kAhead]->GetObject());
    }
    work(*items[i]);
  }
}

void SetPose(btCollisionObject& object, const btTransform& pose) {
  object.setWorldTransform(pose);
  object.setInterpolationWorldTransform(pose);  // or Bullet takes the way there for a velocity
}

}  // namespace

// Bullet's world, with its upkeep of boxes, sleep and kinematic speeds replaced by the engine's
// own. An object given to FitBox must already be in the world, since its broadphase box is read.
class Simulation::BulletWorld : public btDiscreteDynamicsWorld {
 public:
  BT_DECLARE_ALIGNED_ALLOCATOR();
  using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

  // Boxes leave room for the coming step, so most still hold what has moved in it: no second update for queries alone.
  void FitBox(btCollisionObject& object) {
    btVector3 low, high;
    object.getCollisionShape()->getAabb(object.getWorldTransform(), low, high);
    const btBroadphaseProxy& box = *object.getBroadphaseHandle();
    for (int i = 0; i < 3; ++i)
      if (low[i] < box.m_aabbMin[i] || high[i] > box.m_aabbMax[i]) return updateSingleAabb(&object);
  }
  void FitBoxes() {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i)
      if (m_nonStaticRigidBodies[i]->isActive()) FitBox(*m_nonStaticRigidBodies[i]);
  }

 private:
  // Triggers are always awake, but only code moves them.
  void updateAabbs() override {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i)
      if (m_nonStaticRigidBodies[i]->isActive()) updateSingleAabb(m_nonStaticRigidBodies[i]);
  }
  void solveConstraints(btContactSolverInfo& info) override {
    Contacts::Prepare(*getDispatcher());
    btDiscreteDynamicsWorld::solveConstraints(info);
  }
  // Our own: see Carry and Settle.
  void saveKinematicState(btScalar) override {}
  void updateActivationState(btScalar) override {}
};

Simulation::Simulation() : m_Gravity(kGravity) {
  m_Configuration = std::make_unique<btDefaultCollisionConfiguration>();
  m_Dispatcher = std::make_unique<btCollisionDispatcher>(m_Configuration.get());
  m_Broadphase = std::make_unique<btDbvtBroadphase>();
  Contacts::Rule(*m_Broadphase->getOverlappingPairCache(), *m_Dispatcher);
  m_Solver = MakeSolver();
  m_World =
      std::make_unique<BulletWorld>(m_Dispatcher.get(), m_Broadphase.get(), m_Solver.get(), m_Configuration.get());
  // Push adds gravity to the velocity itself, so that drag acts on it too and useGravity can
  // differ from body to body.
  m_World->setGravity({0, 0, 0});
  m_World->setForceUpdateAllAabbs(false);
  m_World->setApplySpeculativeContactRestitution(false);
  btContactSolverInfo& solver = m_World->getSolverInfo();
  solver.m_numIterations = 20;
  solver.m_erp2 = Contacts::kPushOut;
  solver.m_splitImpulse = 1;
  solver.m_splitImpulsePenetrationThreshold = 0;  // leaving an overlap gives no speed
  solver.m_restitutionVelocityThreshold = Contacts::kLeastBounce;
  solver.m_minimumSolverBatchSize = 1;  // groups that don't touch don't change each other's result
  m_Ground = std::make_unique<btRigidBody>(0, nullptr, nullptr);
}

Simulation::~Simulation() = default;

void Simulation::SetGravity(Vector3 gravity) {
  if (!engine::IsFinite(gravity)) return Log::Error("Gravity must be finite.");
  m_Gravity = gravity;
  for (RigidBody* body : m_Bodies) body->Wake();
}

void Simulation::ResetGravity() { SetGravity(kGravity); }

// ---- Who takes part

void Simulation::Enter(Collider& collider) {
  // Its index in the list, so that Leave finds it at once; -1 means it isn't in.
  collider.m_Place = int(m_Colliders.size());
  m_Colliders.push_back(&collider);
  collider.GetTransform()->Watch(collider);
  List(collider);
}

void Simulation::Leave(Collider& collider) {
  collider.GetTransform()->Unwatch(collider);
  m_Touches.Forget(collider);
  Detach(collider);
  if (std::exchange(collider.m_IsListed, false)) std::erase(m_ChangedColliders, &collider);
  // The last one fills the gap: when A leaves A, B, C, the list becomes C, B. The place is cleared
  // at the end because the collider may itself be the last.
  m_Colliders[size_t(collider.m_Place)] = m_Colliders.back();
  m_Colliders.back()->m_Place = collider.m_Place;
  m_Colliders.pop_back();
  collider.m_Place = -1;
}

// Colliders that were parts of another body, or of none, may be parts of this one.
void Simulation::Enter(RigidBody& body) {
  body.m_IsIn = true;
  body.m_IsBuilt = false;
  m_Bodies.push_back(&body);
  m_IsSorted = false;
  body.GetTransform()->Watch(body);
  List(body);
  VisitComponents(*body.GetObject(), Where::Children, ActiveOnly, [&](Component& component) {
    auto* collider = dynamic_cast<Collider*>(&component);
    if (collider && collider->m_Place >= 0) List(*collider);
    return false;
  });
}

void Simulation::Leave(RigidBody& body) {
  body.GetTransform()->Unwatch(body);
  while (!body.m_Joints.empty()) body.m_Joints.back()->Untie();
  if (body.m_Rigid) Remove(*body.m_Rigid);
  // Before the loop: Detach then leaves the body's solids alone and doesn't list the body again.
  body.m_IsIn = false;
  // The whole list is searched, as triggers know their body too but aren't among its solids.
  for (Collider* collider : m_Colliders)
    if (collider->m_Body == &body) {
      Detach(*collider);
      List(*collider);
    }
  if (std::exchange(body.m_IsListed, false)) std::erase(m_ChangedBodies, &body);
  std::erase(m_Bodies, &body);
  body.m_Solids.clear();
  body.m_Rigid = nullptr;
  body.m_Compound = nullptr;
  body.m_Linear = body.m_Angular = {};
  body.m_MoveTo = {};
  body.m_TurnTo = {};
}

void Simulation::Enter(Joint& joint) { m_Joints.push_back(&joint); }

void Simulation::Leave(Joint& joint) {
  joint.Untie();
  std::erase(m_Joints, &joint);
}

void Simulation::MarkMoved(Collider& collider) {
  // What moves with its body stays where it is in it.
  if (!m_IsWriting || !collider.m_Body || collider.isTrigger) List(collider);
}

void Simulation::MarkMoved(RigidBody& body) {
  if (m_IsWriting && !body.isKinematic) {
    // It is put back later, since a dynamic body doesn't follow its parent. A kinematic one does,
    // so for it this counts as a move.
    body.m_IsCarried = true;
    return;
  }
  body.m_HasMoved = true;
  List(body);
}

void Simulation::List(Collider& collider) {
  // The flag keeps it to one entry, however often it changes before TakeOver.
  if (!std::exchange(collider.m_IsListed, true)) m_ChangedColliders.push_back(&collider);
}
void Simulation::List(RigidBody& body) {
  if (!std::exchange(body.m_IsListed, true)) m_ChangedBodies.push_back(&body);
}

// ---- Taking over what code has changed

void Simulation::TakeOver() {
  // By index, since an Update may add to the lists. Colliders come first: they mark their bodies
  // for building, which then happens once for all of a body's changed colliders.
  for (size_t i = 0; i < m_ChangedColliders.size(); ++i) Update(*m_ChangedColliders[i]);
  m_ChangedColliders.clear();
  for (size_t i = 0; i < m_ChangedBodies.size(); ++i) Update(*m_ChangedBodies[i]);
  m_ChangedBodies.clear();
}

// Members that code writes without telling.
void Simulation::FindChanges() {
  ForEach(m_Colliders, [this](Collider& collider) {
    if (collider.isTrigger != collider.m_WasTrigger || collider.GetObject()->Layer() != collider.m_Layer ||
        !(collider.Measure() == collider.m_Form))
      List(collider);
  });
  ForEach(m_Bodies, [this](RigidBody& body) {
    if (body.m_IsBuilt && body.SoundMass() == body.m_Mass && body.isKinematic == body.m_WasKinematic) return;
    body.m_IsBuilt = false;
    List(body);
  });
}

BodyPose Simulation::PoseIn(const RigidBody& body, const Collider& collider) {
  const Transform& own = *collider.GetTransform();
  Vector3 center = collider.Measure().center;
  if (&own == body.GetTransform()) return {engine::IsFinite(center) ? center : Vector3(), {}};
  BodyPose outer = PoseOf(*body.GetTransform());
  Quaternion back = Inverse(outer.rotation);
  // From the world into the body's axes: an unturned body at x = 10 and a collider at x = 12 give
  // x = 2.
  BodyPose pose{back * (own.Position() + own.Rotation() * center - outer.position), back * own.Rotation()};
  return IsFinite(pose) ? pose : BodyPose();
}

void Simulation::Update(Collider& collider) {
  collider.m_IsListed = false;
  RigidBody* body = collider.FindBody([](const RigidBody& body) { return body.m_IsIn; });
  int layer = collider.GetObject()->Layer();
  Collider::Form form = collider.Measure();
  bool isPart = body && !collider.isTrigger;
  bool isSame = collider.m_Shape && collider.m_Body == body && collider.m_WasTrigger == collider.isTrigger &&
                collider.m_Layer == layer && collider.m_Form == form;
  if (isSame && isPart && IsSame(PoseIn(*body, collider), collider.m_Offset)) return;
  // What skips this is a trigger or a collider without a body that has merely moved: it keeps its
  // object and shape.
  if (!isSame || isPart) {
    Detach(collider);
    collider.m_Body = body;
    collider.m_WasTrigger = collider.isTrigger;
    collider.m_Layer = layer;
    collider.m_Form = form;
  }
  if (isPart) {
    body->m_IsBuilt = false;
    return List(*body);
  }

  BodyPose place = PoseOf(*collider.GetTransform()) * BodyPose{form.center, {}};
  // Out of the world until its place is finite again; without a shape it then counts as changed.
  if (!IsFinite(place)) return Detach(collider);
  btTransform pose = ToBullet(place.position, place.rotation);
  if (collider.m_Object) {
    // Once where it was and once, below, where it is now: a sleeper that rested on it must fall,
    // and one that it now touches must react.
    WakeNear(*collider.m_Object);
    collider.m_Object->setWorldTransform(pose);
    m_World->updateSingleAabb(collider.m_Object.get());
  } else {
    // A trigger's mesh becomes a hull, a still one keeps its triangles.
    collider.m_Shape = MakeShape(form, collider.isTrigger);
    collider.m_Object = std::make_unique<btCollisionObject>();
    btCollisionObject& object = *collider.m_Object;
    object.setCollisionShape(collider.m_Shape.get());
    Contacts::SetOwner(object, collider);
    object.setWorldTransform(pose);
    if (collider.isTrigger)
      object.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_NO_CONTACT_RESPONSE);
    // An awake trigger notices sleepers; nothing else needs the still world awake.
    object.setActivationState(collider.isTrigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    m_World->addCollisionObject(&object);
    Contacts::Label(object);
  }
  WakeNear(*collider.m_Object);
}

// Out of whatever it was in.
void Simulation::Detach(Collider& collider) {
  if (collider.m_Object) {
    Remove(*collider.m_Object);
    collider.m_Object = nullptr;
  } else if (collider.m_Shape && collider.m_Body && collider.m_Body->m_IsIn) {
    // The Bullet body uses the shape that is freed below, so it leaves the world until Build has
    // put it together again.
    RigidBody& body = *collider.m_Body;
    if (body.m_Rigid) Remove(*body.m_Rigid);
    std::erase(body.m_Solids, &collider);
    body.m_IsBuilt = false;
    List(body);
  }
  collider.m_Shape = nullptr;
  collider.m_Body = nullptr;
}

void Simulation::Remove(btCollisionObject& object) {
  if (!object.getBroadphaseHandle()) return;
  WakeNear(object);
  m_World->removeCollisionObject(&object);
}

void Simulation::WakeNear(btCollisionObject& object) {
  struct Waker : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
      return true;
    }
  } waker;
  const btBroadphaseProxy* proxy = object.getBroadphaseHandle();
  if (!proxy) return;
  // The box may still be from before the last move.
  m_World->FitBox(object);
  m_Broadphase->aabbTest(proxy->m_aabbMin, proxy->m_aabbMax, waker);
}

void Simulation::Update(RigidBody& body) {
  body.m_IsListed = false;
  if (!body.m_IsBuilt) Build(body);
  if (!std::exchange(body.m_HasMoved, false)) return;

  SetDepth(body);
  BodyPose pose = PoseOf(*body.GetTransform());
  if (!body.Accepts(IsFinite(pose))) {
    // Write can list a kinematic body again, and TakeOver would come back to it without end if the
    // mark stayed.
    Write(body, body.m_Now);
    body.m_HasMoved = false;  // below an object that is at no place it stays at none, however often it is put back
    return Place(body, body.m_Now);
  }
  if (!body.isKinematic) {
    if (IsSame(pose, body.m_Shown)) return;  // it only has another parent
    // Both, so that no blend runs across the jump. A kinematic body keeps m_Now, from which Carry
    // measures its way.
    body.m_Now = body.m_Before = pose;
    WakeNear(*body.m_Rigid);
  }
  body.m_Shown = pose;
  // Otherwise ShowLastStep would put the old place back over this one.
  body.m_IsBetweenSteps = false;
  Place(body, pose);
}

void Simulation::SetDepth(RigidBody& body) {
  int depth = 0;
  for (const Transform* at = body.GetTransform()->Parent(); at; at = at->Parent()) ++depth;
  // Step sorts by depth, so that parents are settled before what lies below them.
  if (std::exchange(body.m_Depth, depth) != depth) m_IsSorted = false;
}

void Simulation::Build(RigidBody& body) {
  if (body.m_Rigid) Remove(*body.m_Rigid);
  body.m_Solids = body.FindSolids([&](const Collider& collider) { return collider.m_Body == &body; });
  for (Collider* collider : body.m_Solids) {
    collider->m_Offset = PoseIn(body, *collider);
    if (!collider->m_Shape) collider->m_Shape = MakeShape(collider->m_Form, true);
  }
  RigidBody::Weight weight = body.Weigh(body.m_Solids);
  // Bullet counts a joint's frames from the centre of mass, so they no longer fit when it shifts.
  if (!(weight.centre == body.m_Weight.centre))
    while (!body.m_Joints.empty()) body.m_Joints.back()->Untie();
  body.m_Weight = weight;
  body.m_Mass = body.SoundMass();
  // The exchange stands first so that the mark is renewed in any case. While a blend is shown,
  // m_Shown isn't a place that code has chosen, so m_Now stays.
  if (std::exchange(body.m_WasKinematic, body.isKinematic) && !body.isKinematic && !body.m_IsBetweenSteps)
    body.m_Now = body.m_Before = body.m_Shown;  // where code has moved it meanwhile
  body.m_IsBuilt = true;

  // Bullet's body sits at the centre of mass.
  btCollisionShape* shape = nullptr;
  // A lone shape that sits unturned at the centre of mass can serve directly. Otherwise the shapes
  // are shifted by the centre: two equal ones at x = 0 and 4 end up at -2 and 2.
  if (body.m_Solids.size() == 1 && IsSame(body.m_Solids[0]->m_Offset, {weight.centre, {}})) {
    shape = body.m_Solids[0]->m_Shape.get();
    body.m_Compound = nullptr;
  } else {
    body.m_Compound = std::make_unique<btCompoundShape>(true, int(body.m_Solids.size()));
    for (Collider* collider : body.m_Solids) {
      const BodyPose& offset = collider->m_Offset;
      body.m_Compound->addChildShape(ToBullet(offset.position - weight.centre, offset.rotation),
                                     collider->m_Shape.get());
    }
    shape = body.m_Compound.get();
  }

  float mass = body.isKinematic ? 0 : body.SoundMass();
  btVector3 inertia = body.isKinematic ? btVector3(0, 0, 0) : ToBullet(weight.inertia);
  if (!body.m_Rigid) {
    body.m_Rigid = std::make_unique<btRigidBody>(mass, nullptr, shape, inertia);
    Contacts::SetOwner(*body.m_Rigid, body);
    body.m_Rigid->setFlags(0);  // no gyroscopic forces
    body.m_Shown = PoseOf(*body.GetTransform());
    if (!body.Accepts(IsFinite(body.m_Shown))) Write(body, {});
    body.m_Now = body.m_Before = body.m_Shown;
    body.m_IsPlaced = true;
    // No set of constraint bits gives this, so the first Push sets the factors.
    body.m_Held = -1;
    SetDepth(body);
  }
  btRigidBody& rigid = *body.m_Rigid;
  rigid.setCollisionShape(shape);
  rigid.setMassProps(mass, inertia);
  // After setMassProps, which marks a body without mass as static, and before addRigidBody, which
  // sorts bodies by these flags: a kinematic one would otherwise miss the list whose boxes are
  // updated.
  rigid.setCollisionFlags(body.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0);
  m_World->addRigidBody(&rigid);
  Contacts::Label(rigid);
  Place(body, body.isKinematic ? body.m_Shown : body.m_Now);
}

void Simulation::Put(RigidBody& body, const BodyPose& pose) {
  // A centre at (0, 1, 0) and a quarter turn about z put Bullet's origin at (-1, 0, 0) from the
  // body's.
  SetPose(*body.m_Rigid, ToBullet(pose.position + pose.rotation * body.m_Weight.centre, pose.rotation));
}

// Anew, with all that follows from it.
void Simulation::Place(RigidBody& body, const BodyPose& pose) {
  btRigidBody& rigid = *body.m_Rigid;
  Put(body, pose);
  // Push reads this tensor before Bullet would renew it.
  rigid.updateInertiaTensor();
  m_World->updateSingleAabb(&rigid);
  if (!body.isKinematic) WakeNear(rigid);
  body.Wake();
}

// ---- One step

void Simulation::Step() {
  FindChanges();
  TakeOver();
  ForEach(m_Joints, [this](Joint& joint) { joint.Update(*m_World, *m_Ground); });
  if (!std::exchange(m_IsSorted, true))
    std::sort(m_Bodies.begin(), m_Bodies.end(), [](const RigidBody* a, const RigidBody* b) {
      return a->m_Depth != b->m_Depth ? a->m_Depth < b->m_Depth : a->Id() < b->Id();
    });

  for (RigidBody* body : m_Bodies) body->isKinematic ? Carry(*body) : Push(*body);
  // After Push and Carry, which set velocities outright and would wipe out anything added before.
  for (Joint* joint : m_Joints)
    if (joint->m_Own) joint->Pull(*m_Ground);
  for (RigidBody* body : m_Bodies)
    if (body->collisionDetection != Detection::Discrete && !body->isKinematic) Sweep(*body);
  // With zero substeps Bullet takes a single step of just this length, without a clock of its own.
  m_World->stepSimulation(kStep, 0);
  m_StepTime = Clock::Now();
  m_AreBoxesOld = true;

  // Backwards, so that none is skipped when a destroyed joint leaves the list.
  for (size_t i = m_Joints.size(); i-- > 0;)
    if (m_Joints[i]->IsOverloaded()) DestroyNow(Ref<Component>(m_Joints[i]));
  ForEach(m_Bodies, [this](RigidBody& body) { Settle(body); });
  m_Touches.Update(*m_Dispatcher);
  m_Touches.Tell();
}

// What was asked of a dynamic body becomes its velocity.
void Simulation::Push(RigidBody& body) {
  btRigidBody& rigid = *body.m_Rigid;
  if (body.m_MoveTo || body.m_TurnTo) {
    WakeNear(rigid);
    body.m_Now = {body.m_MoveTo.value_or(body.m_Now.position), body.m_TurnTo.value_or(body.m_Now.rotation)};
    body.m_MoveTo = {};
    body.m_TurnTo = {};
    Place(body, body.m_Now);
  }
  // Both in one number: constraints 2 with gravity give 5. A change of either also wakes the body.
  int held = body.constraints * 2 + body.useGravity;
  if (std::exchange(body.m_Held, held) != held) {
    Vector3 one = Vector3::One();
    rigid.setLinearFactor(ToBullet(WithoutFixedAxes(one, body.constraints >> 1)));
    rigid.setAngularFactor(ToBullet(WithoutFixedAxes(one, body.constraints >> 4)));
    body.Wake();
  }
  if (std::exchange(body.m_IsWoken, false)) rigid.activate();
  // Nothing collected is left behind here, as Collect also wakes the body.
  if (!rigid.isActive()) return;

  // Velocity 1, an impulse of 6 at mass 2 and a velocity change of 0.5 make 4.5.
  Vector3 velocity = body.m_Velocity + body.m_Linear.impulse / body.SoundMass() + body.m_Linear.velocity;
  if (body.useGravity) velocity += m_Gravity * kStep;
  // A drag above 1 / kStep stops the body rather than turning it round.
  velocity *= std::max(0.0f, 1 - body.drag * kStep);
  Vector3 spin = body.m_AngularVelocity + body.m_Angular.velocity;
  spin += FromBullet(rigid.getInvInertiaTensorWorld() * ToBullet(body.m_Angular.impulse));
  spin *= std::max(0.0f, 1 - body.angularDrag * kStep);
  spin = ClampLength(spin, std::max(0.0f, body.maxAngularVelocity));
  body.m_Linear = body.m_Angular = {};
  if (!body.Accepts(engine::IsFinite(velocity) && engine::IsFinite(spin))) velocity = spin = {};
  // The factors hold back what the solver adds, not a velocity that is set.
  rigid.setLinearVelocity(ToBullet(WithoutFixedAxes(velocity, body.constraints >> 1)));
  rigid.setAngularVelocity(ToBullet(WithoutFixedAxes(spin, body.constraints >> 4)));
}

// A kinematic body makes its way within the step: whatever it meets or holds moves along.
void Simulation::Carry(RigidBody& body) {
  btRigidBody& rigid = *body.m_Rigid;
  bool isAsked = body.m_MoveTo || body.m_TurnTo;
  BodyPose from = body.m_Now;
  body.m_Now = {body.m_MoveTo.value_or(body.m_Shown.position), body.m_TurnTo.value_or(body.m_Shown.rotation)};
  body.m_MoveTo = {};
  body.m_TurnTo = {};
  bool wasMoving = LengthSquared(body.m_Velocity) + LengthSquared(body.m_AngularVelocity) > 0;
  // The exchange comes first so that the mark is cleared even for a far move.
  bool isJump = std::exchange(body.m_IsPlaced, false) || Distance(from.position, body.m_Now.position) > kFarthestMove;
  if (isJump) {
    WakeNear(rigid);
    // Leaves no way and no turn, so it pushes nothing over the distance.
    from = body.m_Now;
  }
  body.m_Before = isAsked ? from : body.m_Now;  // what code moves itself isn't blended

  Vector3 centre = body.m_Weight.centre;
  // The way of the centre of mass, which is what Bullet's velocity means: with the centre at (1,
  // 0, 0), half a turn about z gives a way of (-2, 0, 0) though the position stays.
  Vector3 way = body.m_Now.position + body.m_Now.rotation * centre - from.position - from.rotation * centre;
  body.m_Velocity = way / kStep;
  body.m_AngularVelocity = SpinBetween(from.rotation, body.m_Now.rotation);
  bool isMoving = LengthSquared(body.m_Velocity) + LengthSquared(body.m_AngularVelocity) > 0;
  // The step after a stop still runs on, so that Bullet gets the zero velocities.
  if (!isMoving && !wasMoving && !isJump) return rigid.forceActivationState(ISLAND_SLEEPING);
  // Place may have put it at its goal already. Contacts are worked out from the start of the way,
  // and Settle puts it at the goal.
  Put(body, from);
  if (isJump) WakeNear(rigid);
  rigid.setLinearVelocity(ToBullet(body.m_Velocity));
  rigid.setAngularVelocity(ToBullet(body.m_AngularVelocity));
  // A plain activate does nothing for a kinematic body.
  rigid.forceActivationState(ACTIVE_TAG);
  for (Joint* joint : body.m_Joints)
    for (RigidBody* tied : {joint->m_Own, joint->m_Other})
      if (tied) tied->m_Rigid->activate();
}

// Where a fast body would pass through something in this step, it starts from the touch.
void Simulation::Sweep(RigidBody& body) {
  btRigidBody& rigid = *body.m_Rigid;
  btVector3 way = rigid.getLinearVelocity() * kStep;
  if (!rigid.isActive() || way.length() < Contacts::kMargin || body.m_Solids.empty()) return;

  struct Nearest : btCollisionWorld::ClosestConvexResultCallback {
    Nearest(const btRigidBody& own, btVector3 way)
        : ClosestConvexResultCallback(own.getWorldTransform().getOrigin(), own.getWorldTransform().getOrigin() + way),
          own(own),
          way(way) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
      auto& other = *static_cast<btCollisionObject*>(proxy->m_clientObject);
      return other.hasContactResponse() && Contacts::Meet(own, other);
    }
    // An ordinary contact takes care of what is near.
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool isWorldNormal) override {
      btVector3 normal = hit.m_hitNormalLocal;
      if (!isWorldNormal) normal = hit.m_hitCollisionObject->getWorldTransform().getBasis() * normal;
      // How far it comes towards the surface before the hit. Sliding along a floor gives nearly 0,
      // so the floor doesn't stop it and the sweep goes on.
      if (std::abs(way.dot(normal)) * hit.m_hitFraction < Contacts::kMargin) return m_closestHitFraction;
      return ClosestConvexResultCallback::addSingleResult(hit, isWorldNormal);
    }
    const btRigidBody& own;
    btVector3 way;
  } nearest(rigid, way);

  btVector3 low, high;
  rigid.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
  // Half the shortest side of its bounds, taken in its own axes: sides 1, 2 and 4 give radius 0.5.
  btSphereShape ball((high - low)[(high - low).minAxis()] / 2);
  btTransform from = rigid.getWorldTransform(), to = from;
  to.setOrigin(from.getOrigin() + way);
  m_World->convexSweepTest(&ball, from, to, nearest);
  if (!nearest.hasHit()) return;
  constexpr float kPastTheTouch = 0.01f;
  // Slightly into the touch, so that Bullet finds a contact there; the velocity is kept.
  from.setOrigin(from.getOrigin() + way * nearest.m_closestHitFraction + way.normalized() * kPastTheTouch);
  SetPose(rigid, from);
}

void Simulation::Settle(RigidBody& body) {
  btRigidBody& rigid = *body.m_Rigid;
  if (body.isKinematic) {
    if (!rigid.isActive()) return;
    Put(body, body.m_Now);
    if (std::memcmp(&body.m_Now, &body.m_Shown, sizeof(BodyPose)) != 0) Write(body, body.m_Now);
    return;
  }
  bool isCarried = std::exchange(body.m_IsCarried, false);
  body.m_Before = body.m_Now;
  if (!rigid.isActive()) {
    body.m_Velocity = body.m_AngularVelocity = {};
    if (isCarried) Write(body, body.m_Now);
    return;
  }

  Vector3 velocity = FromBullet(rigid.getLinearVelocity()), spin = FromBullet(rigid.getAngularVelocity());
  Quaternion rotation = FromBullet(rigid.getWorldTransform().getRotation());
  BodyPose pose{FromBullet(rigid.getWorldTransform().getOrigin()) - rotation * body.m_Weight.centre, rotation};
  if (!body.Accepts(IsFinite(pose) && engine::IsFinite(velocity) && engine::IsFinite(spin))) {
    velocity = spin = {};
    pose = body.m_Now;
    // Back to the last finite place; the next Push gives Bullet the zero velocities.
    Place(body, pose);
  }
  body.m_Velocity = velocity;
  body.m_AngularVelocity = ClampLength(spin, std::max(0.0f, body.maxAngularVelocity));
  body.m_Now = pose;
  Write(body, pose);

  // An island sleeps once all in it want to.
  Vector3 inertia = body.m_Weight.inertia;
  // For each kilogram, with the largest inertia as the upper bound. At the default threshold and
  // without spin, a speed of 0.08 gives 0.0032 and counts as still; 0.11 gives 0.006 and doesn't.
  float turning = LengthSquared(spin) * std::max({inertia.x, inertia.y, inertia.z}) / body.SoundMass();
  bool isStill = (LengthSquared(velocity) + turning) / 2 < body.sleepThreshold;
  rigid.setDeactivationTime(isStill ? rigid.getDeactivationTime() + kStep : 0);
  rigid.setActivationState(rigid.getDeactivationTime() < kRestTime ? ACTIVE_TAG : WANTS_DEACTIVATION);
}

void Simulation::Write(RigidBody& body, const BodyPose& pose) {
  // Restored at the end instead of cleared, so that a Write within another doesn't end the outer
  // one's mark.
  bool wasWriting = std::exchange(m_IsWriting, true);
  body.GetTransform()->SetPose(pose.position, pose.rotation);
  // Read again, so that the next move is told.
  body.GetTransform()->Position();
  for (Collider* collider : body.m_Solids) collider->GetTransform()->Position();
  body.m_Shown = pose;
  m_IsWriting = wasWriting;
}

// Frames between steps see a blend of the last two.
void Simulation::ShowBetweenSteps() {
  if (WorldSettings::Current->headless) return;
  // First, so that what code has moved since the step isn't overwritten by the blend.
  TakeOver();
  // 0 is the step before, 1 the last one; half a step later it is 0.5.
  float share = float((Clock::Now() - m_StepTime) / kStep);
  for (RigidBody* body : m_Bodies) {
    const BodyPose &before = body->m_Before, &now = body->m_Now;
    bool isCarried = std::exchange(body->m_IsCarried, false);
    // A kinematic body that code has moved away from m_Now is left there. Modes other than None
    // all get this same blend.
    if (body->interpolation != Interpolation::None && (body->m_IsBetweenSteps || IsSame(body->m_Shown, now))) {
      body->m_IsBetweenSteps = true;
      Write(*body, {Lerp(before.position, now.position, share), Slerp(before.rotation, now.rotation, share)});
    } else if (isCarried) {
      Write(*body, body->m_Shown);
    }
  }
}

void Simulation::ShowLastStep() {
  if (WorldSettings::Current->headless) return;
  TakeOver();
  // A body that code has moved lost its blend mark in TakeOver, so it keeps its new place.
  for (RigidBody* body : m_Bodies)
    if (std::exchange(body->m_IsBetweenSteps, false) || body->m_IsCarried) {
      body->m_IsCarried = false;
      Write(*body, body->m_Now);
    }
}

btDiscreteDynamicsWorld& Simulation::Updated() {
  TakeOver();
  // Once after a step; what code moves later has its box updated along with the move.
  if (std::exchange(m_AreBoxesOld, false)) m_World->FitBoxes();
  return *m_World;
}

// ---- In the frame

namespace {

template <void (Simulation::*Work)()>
void Run() {
  if (Simulation::Current.IsMade()) ((*Simulation::Current).*Work)();
}

// The blend is taken back before a step and shown again after it, so that the step starts from the
// true poses.
const EngineLayer s_Layer([] {
  Frame::OnBeforeStep->Add(&Run<&Simulation::ShowLastStep>);
  Frame::OnSimulate->Add(&Run<&Simulation::Step>);
  Frame::OnStepped->Add(&Run<&Simulation::ShowBetweenSteps>);
  Scenes::OnBuilt->Add(&Run<&Simulation::ResetGravity>);
});

}  // namespace

}  // namespace engine
