#pragma once

class btCollisionDispatcher;
class btCollisionObject;
class btDispatcher;
class btManifoldPoint;
class btOverlappingPairCache;

namespace engine {

class Collider;
class RigidBody;

// What Bullet's objects stand for, which of them meet, and how.
class Contacts {
 public:
  static constexpr float kMargin = 0.1f;    // found this far ahead: at less, falling heroes sink into the floor
  static constexpr float kPushOut = 0.2f;   // share of an overlap that a step resolves, if the bodies allow it
  static constexpr float kLeastBounce = 1;  // slower impacts don't bounce: gravity alone brings 0.42 in a step

  static void SetOwner(btCollisionObject& object, Collider& collider);
  static void SetOwner(btCollisionObject& object, RigidBody& body);
  static int PartCount(const btCollisionObject& object);
  static Collider* ColliderOf(const btCollisionObject& object, int part);
  static RigidBody* BodyOf(const Collider& collider);  // none without one
  // Queries read the layers of its parts, and whether one is solid, from its box alone.
  static void Label(btCollisionObject& object);

  static bool Meet(const btCollisionObject& a, const btCollisionObject& b);
  static void Rule(btOverlappingPairCache& pairs, btCollisionDispatcher& dispatcher);  // each step, from now on
  static void Prepare(btDispatcher& dispatcher);  // between finding and solving them

 private:
  static RigidBody* BodyOf(const btCollisionObject& object);
  static bool MayMeet(const Collider& a, const Collider& b);
  static bool MayMeet(const btCollisionObject& a, const btCollisionObject& b);
  static bool ArrivesNow(const btCollisionObject& first, const btCollisionObject& second, const btManifoldPoint& point);
};

}  // namespace engine
