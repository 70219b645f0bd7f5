/*
 * Decides which Bullet objects may touch and how their contacts act. An object's user pointer
 * leads to a collider or a body, its user index tells which, and from there the part numbers that
 * Bullet reports lead to colliders. The pair filter judges two objects by layers, triggers, bodies
 * and ignore lists when their boxes come to overlap; the near callback asks the same again in the
 * steps after that and adds the joints. Prepare then works on the contact points found, so it has
 * to run before they are solved.
 */
#include "engine/physics/Contacts.h"

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/world/Layers.h"
#include "engine/world/Object.h"

namespace engine {
namespace {

// The user pointer has lost its type, so this tag is what makes the cast back correct. Pointer and
// tag must be written together.
enum Owner { kCollider, kBody };

}  // namespace

void Contacts::SetOwner(btCollisionObject& object, Collider& collider) {
  object.setUserPointer(&collider);
  object.setUserIndex(kCollider);
}
void Contacts::SetOwner(btCollisionObject& object, RigidBody& body) {
  object.setUserPointer(&body);
  object.setUserIndex(kBody);
}
RigidBody* Contacts::BodyOf(const btCollisionObject& object) {
  return object.getUserIndex() == kBody ? static_cast<RigidBody*>(object.getUserPointer()) : nullptr;
}

// A body without solids has no parts, and the loops over parts then do nothing.
int Contacts::PartCount(const btCollisionObject& object) {
  const RigidBody* body = BodyOf(object);
  return body ? int(body->m_Solids.size()) : 1;
}

// Without a compound, Bullet's part number isn't an index into the solids: it may be -1 or a
// triangle's number. So it is ignored there and the first solid answers. A body asked here needs
// at least one.
Collider* Contacts::ColliderOf(const btCollisionObject& object, int part) {
  const RigidBody* body = BodyOf(object);
  if (!body) return static_cast<Collider*>(object.getUserPointer());
  return body->m_Solids[body->m_Compound ? size_t(part) : 0];
}

RigidBody* Contacts::BodyOf(const Collider& collider) { return collider.m_Body; }

// Writes a summary of the parts into the box. Parts on layers 3 and 8 give the group 0x108; the
// mask is 1 if one part is solid and 0 if they are all triggers. The object must already be in a
// world, or it has no box to write to.
void Contacts::Label(btCollisionObject& object) {
  btBroadphaseProxy& box = *object.getBroadphaseHandle();
  box.m_collisionFilterGroup = box.m_collisionFilterMask = 0;  // free: our own rule says who meets whom
  for (int i = 0; i < PartCount(object); ++i) {
    const Collider& part = *ColliderOf(object, i);
    box.m_collisionFilterGroup |= 1 << part.m_Layer;
    box.m_collisionFilterMask |= !part.isTrigger;
  }
}

// All that decides it, but for joints.
bool Contacts::MayMeet(const Collider& a, const Collider& b) {
  const RigidBody *bodyA = a.m_Body, *bodyB = b.m_Body;
  // Two missing bodies are equal as well, so two colliders without bodies don't meet here, even if
  // one is a trigger.
  if (bodyA == bodyB || (a.isTrigger && b.isTrigger)) return false;
  auto isDynamic = [](const RigidBody* body) { return body && !body->isKinematic; };
  // Between two solids, one side must be able to give way. A trigger needs no dynamic partner.
  if (!a.isTrigger && !b.isTrigger && !isDynamic(bodyA) && !isDynamic(bodyB)) return false;
  // Searching one list is enough, since Physics::Ignore enters the pair in both.
  return Layers::Meet(a.m_Layer, b.m_Layer) &&
         std::find(a.m_Ignored.begin(), a.m_Ignored.end(), &b) == a.m_Ignored.end();
}

// One fitting pair of parts lets the whole objects meet. Prepare drops the contacts of the parts
// that don't fit.
bool Contacts::MayMeet(const btCollisionObject& a, const btCollisionObject& b) {
  int parts = PartCount(a), others = PartCount(b);
  for (int i = 0; i < parts; ++i)
    for (int k = 0; k < others; ++k)
      if (MayMeet(*ColliderOf(a, i), *ColliderOf(b, k))) return true;
  return false;
}

bool Contacts::Meet(const btCollisionObject& a, const btCollisionObject& b) {
  const RigidBody *bodyA = BodyOf(a), *bodyB = BodyOf(b);
  // A tied joint is in the lists of both its bodies, so one list will do.
  if (bodyA && bodyB)
    for (const Joint* joint : bodyA->m_Joints)
      if (!joint->enableCollision && (joint->m_Own == bodyB || joint->m_Other == bodyB)) return false;
  return MayMeet(a, b);
}

void Contacts::Rule(btOverlappingPairCache& pairs, btCollisionDispatcher& dispatcher) {
  static constexpr auto kObjectOf = [](const btBroadphaseProxy* proxy) -> const btCollisionObject& {
    return *static_cast<const btCollisionObject*>(proxy->m_clientObject);
  };
  // Whoever changes in a way that matters here enters anew.
  static struct : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
      return MayMeet(kObjectOf(a), kObjectOf(b));
    }
  } s_Filter;
  // The cache keeps the address alone, which is why the filter is static. A changed answer doesn't
  // remove a pair that is already in.
  pairs.setOverlapFilterCallback(&s_Filter);

  // With this flag Bullet derives the distance at which a contact breaks from the size of the
  // shapes, and small ones lose theirs sooner.
  dispatcher.setDispatcherFlags(dispatcher.getDispatcherFlags() &
                                ~btCollisionDispatcher::CD_USE_RELATIVE_CONTACT_BREAKING_THRESHOLD);
  dispatcher.setNearCallback(
      [](btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
        if (Meet(kObjectOf(pair.m_pProxy0), kObjectOf(pair.m_pProxy1)))
          return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        if (!pair.m_algorithm) return;
        // With its old contacts it would go on holding them apart.
        pair.m_algorithm->~btCollisionAlgorithm();
        // The algorithm lies in the dispatcher's memory, so it is destroyed by hand before that
        // goes back. The null lets the default callback make a new one when the two meet again.
        dispatcher.freeCollisionAlgorithm(pair.m_algorithm);
        pair.m_algorithm = nullptr;
      });
}

void Contacts::Prepare(btDispatcher& dispatcher) {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0) continue;
    const btCollisionObject &first = *manifold.getBody0(), &second = *manifold.getBody1();
    // The parts of the first point stand for the whole manifold, in the check below as in friction
    // and bounce.
    const Collider& a = *ColliderOf(first, manifold.getContactPoint(0).m_index0);
    const Collider& b = *ColliderOf(second, manifold.getContactPoint(0).m_index1);
    if (PartCount(first) * PartCount(second) > 1 && !MayMeet(a, b)) {  // only other parts of these bodies do
      manifold.clearManifold();
      continue;
    }
    if (!first.hasContactResponse() || !second.hasContactResponse()) continue;
    // The lower limit of the two counts, and a collider without a body sets none.
    float fastest = std::min(a.m_Body ? a.m_Body->maxDepenetrationVelocity : INFINITY,
                             b.m_Body ? b.m_Body->maxDepenetrationVelocity : INFINITY);
    float friction = a.Friction() * b.Friction(), bounce = a.Bounciness() * b.Bounciness();
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      btManifoldPoint& point = manifold.getContactPoint(k);
      point.m_combinedFriction = friction;
      // Contacts are found ahead of the touch. One that is reached within this step is moved to
      // distance 0, so the next line lets it bounce; the others wait without bounce.
      if (bounce > 0 && ArrivesNow(first, second, point)) point.setDistance(0);
      point.m_combinedRestitution = point.getDistance() <= 0 ? bounce : 0;
      float depth = -point.getDistance();
      point.m_contactPointFlags |= BT_CONTACT_FLAG_HAS_CONTACT_ERP;
      // Turns the permitted speed into a share of the depth. If kStep were 0.02, a limit of 3
      // would allow 0.06 in a step: a depth of 0.5 gets 0.12, while a depth of 0.1 would get 0.6
      // and is held to kPushOut.
      point.m_contactERP = depth > 0 ? std::min(kPushOut, std::max(0.0f, fastest) * Physics::kStep / depth) : kPushOut;
    }
  }
}

// Then, and only then, it bounces with its whole speed: Bullet would slow it down from the first contact on.
bool Contacts::ArrivesNow(const btCollisionObject& first, const btCollisionObject& second,
                          const btManifoldPoint& point) {
  auto velocity = [](const btCollisionObject& object, const btVector3& at) {
    const btRigidBody* rigid = btRigidBody::upcast(&object);
    return rigid ? rigid->getVelocityInLocalPoint(at - object.getWorldTransform().getOrigin()) : btVector3(0, 0, 0);
  };
  // The normal points from the second object to the first, so a positive speed means that they
  // approach.
  btVector3 closing = velocity(second, point.getPositionWorldOnB()) - velocity(first, point.getPositionWorldOnA());
  float speed = closing.dot(point.m_normalWorldOnB);
  return speed > kLeastBounce && speed * Physics::kStep > point.getDistance();
}

}  // namespace engine
