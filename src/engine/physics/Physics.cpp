/*
 * Answers questions about the scene: what a ray or a moving ball hits first, and which colliders a
 * ball or capsule overlaps. A query takes the world from the simulation, sorts out whole objects
 * by what Contacts::Label wrote on their boxes, and then judges the single collider that was hit.
 * The casts bound their way first, gather the nearest hit in a callback and let Answer translate
 * it. The overlaps test a temporary object against the world and write into the caller's span
 * until that is full.
 */
#include "engine/physics/Physics.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletDynamicsCommon.h>

#include "engine/physics/Contacts.h"
#include "engine/physics/Convert.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/Simulation.h"
#include "engine/world/Object.h"

namespace engine {
namespace {

// What a query may find.
struct Filter {
  uint32_t layers;
  Triggers triggers;

  bool Takes(const Collider& collider) const {
    // The shift comes before the &, so the layer's own bit is tested: layers of 0x108 take 3 and
    // 8.
    return (layers >> collider.GetObject()->Layer() & 1) && (triggers == Triggers::Hit || !collider.isTrigger);
  }
  // The parts of a body are asked one by one, when they are hit.
  bool Takes(const btBroadphaseProxy& proxy) const {
    // Group and mask don't have Bullet's usual meaning here: they are the layers of all parts
    // together, and whether one of them is solid. A body can pass because of a part that isn't the
    // one hit.
    return (layers & uint32_t(proxy.m_collisionFilterGroup)) &&
           (triggers == Triggers::Hit || proxy.m_collisionFilterMask);
  }
};

template <class Callback, class Result>
struct Nearest : Callback {
  Nearest(Vector3 from, Vector3 way, const Filter& filter)
      : Callback(ToBullet(from), ToBullet(from + way)), way(ToBullet(way)), filter(filter) {}

  bool needsCollision(btBroadphaseProxy* proxy) const override { return filter.Takes(*proxy); }
  btScalar addSingleResult(Result& result, bool isWorldNormal) override {
    // For a compound, Bullet reports the number of the child as the triangle index. A plain shape
    // may come without any information, and its part is 0.
    int part = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
    Collider* found = nullptr;
    if constexpr (std::is_same_v<Result, btCollisionWorld::LocalRayResult>) {
      found = Contacts::ColliderOf(*result.m_collisionObject, part);
    } else {  // Bullet does this only for rays
      // A fraction of 0 means that the ball touches the collider at its start. Such colliders are
      // passed over, and so are faces hit from behind.
      bool isHidden = result.m_hitFraction <= 0 || IsBack(*result.m_hitCollisionObject, part, way);
      if (isHidden) return this->m_closestHitFraction;
      found = Contacts::ColliderOf(*result.m_hitCollisionObject, part);
    }
    // Returning the old fraction leaves the range of the search as it was, so a refused part
    // doesn't hide what lies behind it.
    if (!filter.Takes(*found)) return this->m_closestHitFraction;
    // Set just where the base class takes over the hit, so that the collider belongs to the stored
    // fraction, point and normal.
    collider = found;
    return Callback::addSingleResult(result, isWorldNormal);
  }

  btVector3 way;
  Filter filter;
  Collider* collider = nullptr;
};
using NearestOfRay = Nearest<btCollisionWorld::ClosestRayResultCallback, btCollisionWorld::LocalRayResult>;
using NearestOfSphere = Nearest<btCollisionWorld::ClosestConvexResultCallback, btCollisionWorld::LocalConvexResult>;

// As Bullet's own, which looks at each object in the ray's way before it asks for its layer.
struct AlongRay : btBroadphaseRayCallback {
  AlongRay(NearestOfRay& nearest, bool isAnyEnough) : nearest(nearest), isAnyEnough(isAnyEnough) {
    from.setIdentity();
    from.setOrigin(nearest.m_rayFromWorld);
    to.setIdentity();
    to.setOrigin(nearest.m_rayToWorld);
    btVector3 way = nearest.m_rayToWorld - nearest.m_rayFromWorld, direction = way.normalized();
    for (int i = 0; i < 3; ++i) {
      // A ray along an axis has components of 0, which a large number stands in for instead of a
      // division by zero. The signs tell the box test which side the ray enters first.
      m_rayDirectionInverse[i] = direction[i] == 0 ? BT_LARGE_FLOAT : 1 / direction[i];
      m_signs[i] = m_rayDirectionInverse[i] < 0;
    }
    // As the direction has length 1, this is the length of the way. It must not be 0, and Ray
    // returns before that.
    m_lambda_max = direction.dot(way);
  }
  bool process(const btBroadphaseProxy* proxy) override {
    // Stands before the shape test, so that even if the broadphase goes on offering boxes, no more
    // shapes are tested. Without a wanted hit, the first one found is enough.
    if (nearest.m_closestHitFraction == 0 || (isAnyEnough && nearest.collider)) return false;
    if (!nearest.filter.Takes(*proxy)) return true;
    auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
    btCollisionWorld::rayTestSingle(from, to, object, object->getCollisionShape(), object->getWorldTransform(),
                                    nearest);
    return true;
  }
  NearestOfRay& nearest;
  bool isAnyEnough;
  btTransform from, to;
};

// The whole way of a cast, no farther than the far end of all there is; none for a cast that hits nothing.
Vector3 Way(const btDiscreteDynamicsWorld& world, Vector3 from, Vector3 direction, float length) {
  btVector3 low, high;
  world.getBroadphase()->getBroadphaseAabb(low, high);
  // The distance to the middle of the world's box plus its whole diagonal reaches past the
  // farthest corner: 10 away from a box with a diagonal of 6 gives 16, while no corner is farther
  // than 13. An infinite length becomes finite this way.
  float farthest = (ToBullet(from) - (low + high) / 2).length() + (high - low).length();
  // Dividing by the length first brings very short directions to a usable size. The lower bound
  // keeps a zero direction at zero, and the cast then has no way.
  Vector3 way = Normalized(direction / std::max(1e-30f, Length(direction))) * std::min(length, farthest);
  return IsFinite(from) && IsFinite(way) && length > 0 ? way : Vector3();
}

template <class Callback>
bool Answer(const Callback& nearest, Vector3 from, Vector3 way, RayHit* hit) {
  if (!nearest.hasHit()) return false;
  // Ray stops at whichever hit it finds first when none is wanted, so beyond a yes there is
  // nothing to tell.
  if (!hit) return true;
  RigidBody* body = Contacts::BodyOf(*nearest.collider);
  hit->point = FromBullet(nearest.m_hitPointWorld);
  hit->normal = FromBullet(nearest.m_hitNormalWorld);
  // The fraction is a share of the way: 0.25 of 20 gives 5. For a ball this is how far its centre
  // moves, not the distance to the point.
  hit->distance = Length(way) * nearest.m_closestHitFraction;
  hit->collider = nearest.collider;
  hit->body = body;
  hit->transform = body ? body->GetTransform() : nearest.collider->GetTransform();
  return true;
}

int Overlap(btCollisionShape& shape, const btTransform& pose, const Filter& filter, std::span<Collider*> found) {
  struct Callback : btCollisionWorld::ContactResultCallback {
    Callback(const btCollisionObject& probe, const Filter& filter, std::span<Collider*> found)
        : probe(probe), filter(filter), found(found) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
      // Once the span is full, further objects are spared the shape test.
      return count < found.size() && filter.Takes(*proxy);
    }
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* first, int, int firstPart,
                             const btCollisionObjectWrapper* second, int, int secondPart) override {
      // Bullet may hand over the two objects in either order, so the one that isn't the probe is
      // looked for.
      bool isFirst = first->getCollisionObject() != &probe;
      Collider* collider =
          Contacts::ColliderOf(*(isFirst ? first : second)->getCollisionObject(), isFirst ? firstPart : secondPart);
      auto end = found.begin() + long(count);
      // Points can be reported across a small gap, and one collider can give several. Those with a
      // gap are left out, and a collider is entered once.
      if (point.getDistance() <= 0 && count < found.size() && filter.Takes(*collider) &&
          std::find(found.begin(), end, collider) == end)
        found[count++] = collider;
      return 0;
    }
    const btCollisionObject& probe;
    Filter filter;
    std::span<Collider*> found;
    size_t count = 0;
  };
  btCollisionObject probe;
  probe.setCollisionShape(&shape);
  probe.setWorldTransform(pose);
  Callback callback(probe, filter, found);
  Simulation::Current->Updated().contactTest(&probe, callback);
  return int(callback.count);
}

}  // namespace

Vector3 Physics::Gravity() { return Simulation::Current->Gravity(); }
void Physics::SetGravity(Vector3 gravity) { Simulation::Current->SetGravity(gravity); }

void Physics::Ignore(Collider& a, Collider& b) {
  // Being in one list means being in both, so checking one is enough to avoid duplicates.
  if (&a == &b || std::find(a.m_Ignored.begin(), a.m_Ignored.end(), &b) != a.m_Ignored.end()) return;
  a.m_Ignored.push_back(&b);
  b.m_Ignored.push_back(&a);
  // Sleeping bodies may be resting on each other, and awake they react to the lost contact.
  for (Collider* collider : {&a, &b})
    if (RigidBody* body = collider->Body()) body->Wake();
}

bool Physics::Ray(Vector3 from, Vector3 direction, float length, LayerMask layers, RayHit* hit, Triggers triggers) {
  btDiscreteDynamicsWorld& world = Simulation::Current->Updated();
  Vector3 way = Way(world, from, direction, length);
  if (way == Vector3()) return false;
  NearestOfRay nearest(from, way, {layers.bits, triggers});
  // Faces of a mesh that look away from the ray don't stop it.
  nearest.m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
  AlongRay ray(nearest, !hit);
  world.getBroadphase()->rayTest(nearest.m_rayFromWorld, nearest.m_rayToWorld, ray);
  return Answer(nearest, from, way, hit);
}

bool Physics::SphereCast(Vector3 from, float radius, Vector3 direction, float length, LayerMask layers, RayHit* hit,
                         Triggers triggers) {
  btDiscreteDynamicsWorld& world = Simulation::Current->Updated();
  Vector3 way = Way(world, from, direction, length);
  // Written so that a radius of NaN is refused as well as 0 and less.
  if (way == Vector3() || !(radius > 0)) return false;
  NearestOfSphere nearest(from, way, {layers.bits, triggers});
  btSphereShape ball(radius);
  world.convexSweepTest(&ball, ToBullet(from, {}), ToBullet(from + way, {}), nearest);
  return Answer(nearest, from, way, hit);
}

int Physics::OverlapSphere(Vector3 centre, float radius, LayerMask layers, std::span<Collider*> found,
                           Triggers triggers) {
  // A capsule whose ends coincide is a ball.
  return OverlapCapsule(centre, centre, radius, layers, found, triggers);
}

int Physics::OverlapCapsule(Vector3 a, Vector3 b, float radius, LayerMask layers, std::span<Collider*> found,
                            Triggers triggers) {
  if (!IsFinite(a) || !IsFinite(b) || !(radius > 0) || found.empty()) return 0;
  // Bullet counts the height between the centres of the two round ends, which are a and b. Ends 2
  // apart with a radius of 0.5 give a height of 2 and a capsule 3 long in all.
  btCapsuleShape capsule(radius, Distance(a, b));
  // Bullet's capsule stands along y, so the pose turns up onto the way from a to b.
  return Overlap(capsule, ToBullet((a + b) / 2, FromTo(Vector3::Up(), b - a)), {layers.bits, triggers}, found);
}

}  // namespace engine
