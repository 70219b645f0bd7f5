#include "engine/physics/Contacts.h"

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/world/Layers.h"
#include "engine/world/Object.h"

namespace engine {
namespace {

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

int Contacts::PartCount(const btCollisionObject& object) {
  const RigidBody* body = BodyOf(object);
  return body ? int(body->m_Solids.size()) : 1;
}

Collider* Contacts::ColliderOf(const btCollisionObject& object, int part) {
  const RigidBody* body = BodyOf(object);
  if (!body) return static_cast<Collider*>(object.getUserPointer());
  return body->m_Solids[body->m_Compound ? size_t(part) : 0];
}

// The only place that decides it.
bool Contacts::Meet(const Collider& a, const Collider& b) {
  const RigidBody *bodyA = a.m_Body, *bodyB = b.m_Body;
  if (bodyA == bodyB || (a.isTrigger && b.isTrigger)) return false;
  auto isDynamic = [](const RigidBody* body) { return body && !body->isKinematic; };
  if (!a.isTrigger && !b.isTrigger && !isDynamic(bodyA) && !isDynamic(bodyB)) return false;
  if (!Layers::Meet(a.GetObject()->Layer(), b.GetObject()->Layer())) return false;
  if (std::find(a.m_Ignored.begin(), a.m_Ignored.end(), &b) != a.m_Ignored.end()) return false;
  if (!bodyA || !bodyB) return true;
  return std::none_of(bodyA->m_Joints.begin(), bodyA->m_Joints.end(), [&](const Joint* joint) {
    return !joint->enableCollision && (joint->m_Own == bodyB || joint->m_Other == bodyB);
  });
}

bool Contacts::Meet(const btCollisionObject& a, const btCollisionObject& b) {
  for (int i = 0; i < PartCount(a); ++i)
    for (int k = 0; k < PartCount(b); ++k)
      if (Meet(*ColliderOf(a, i), *ColliderOf(b, k))) return true;
  return false;
}

void Contacts::Rule(btCollisionDispatcher& dispatcher) {
  dispatcher.setDispatcherFlags(dispatcher.getDispatcherFlags() &
                                ~btCollisionDispatcher::CD_USE_RELATIVE_CONTACT_BREAKING_THRESHOLD);
  dispatcher.setNearCallback([](btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                                const btDispatcherInfo& info) {
    auto object = [](btBroadphaseProxy* proxy) -> btCollisionObject& {
      return *static_cast<btCollisionObject*>(proxy->m_clientObject);
    };
    if (Meet(object(pair.m_pProxy0), object(pair.m_pProxy1)))
      return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
    if (!pair.m_algorithm) return;
    // With its old contacts it would go on holding them apart.
    pair.m_algorithm->~btCollisionAlgorithm();
    dispatcher.freeCollisionAlgorithm(pair.m_algorithm);
    pair.m_algorithm = nullptr;
  });
}

void Contacts::Prepare(btDispatcher& dispatcher) {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0) continue;
    const btCollisionObject &first = *manifold.getBody0(), &second = *manifold.getBody1();
    const Collider& a = *ColliderOf(first, manifold.getContactPoint(0).m_index0);
    const Collider& b = *ColliderOf(second, manifold.getContactPoint(0).m_index1);
    if (PartCount(first) * PartCount(second) > 1 && !Meet(a, b)) {  // only other parts of these bodies do
      manifold.clearManifold();
      continue;
    }
    if (!first.hasContactResponse() || !second.hasContactResponse()) continue;
    float fastest = std::min(a.m_Body ? a.m_Body->maxDepenetrationVelocity : INFINITY,
                             b.m_Body ? b.m_Body->maxDepenetrationVelocity : INFINITY);
    float friction = a.Friction() * b.Friction(), bounce = a.Bounciness() * b.Bounciness();
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      btManifoldPoint& point = manifold.getContactPoint(k);
      point.m_combinedFriction = friction;
      if (bounce > 0 && ArrivesNow(first, second, point)) point.setDistance(0);
      point.m_combinedRestitution = point.getDistance() <= 0 ? bounce : 0;
      float depth = -point.getDistance();
      point.m_contactPointFlags |= BT_CONTACT_FLAG_HAS_CONTACT_ERP;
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
  btVector3 closing = velocity(second, point.getPositionWorldOnB()) - velocity(first, point.getPositionWorldOnA());
  float speed = closing.dot(point.m_normalWorldOnB);
  return speed > kLeastBounce && speed * Physics::kStep > point.getDistance();
}

}  // namespace engine
