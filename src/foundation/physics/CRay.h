#pragma once

#include "engine/physics/Physics.h"
#include "foundation/core/Engine.h"

namespace game {

// A ray that is cast again and again, and what changed since the cast before.
struct CRay {
  DESCRIBED(CRay)
  FIELD(maxDistance, float) = 0;
  FIELD(direction, Vector3);  // this and the origin are its sensor's own
  FIELD(origin, Vector3);

  RayHit hit;  // while hasHit
  bool hasHit = false, prevHasHit = false;

  bool HitEnter() const { return hasHit && !prevHasHit; }
  bool HitStay() const { return hasHit && prevHasHit; }
  bool HitExit() const { return !hasHit && prevHasHit; }

  bool Raycast(Vector3 from, Vector3 towards, LayerMask layers, Triggers triggers) {
    return Update(Physics::Ray(from, towards, maxDistance, layers, &hit, triggers));
  }
  void Clean() { hasHit = prevHasHit = false; }

 protected:
  bool Update(bool found) {
    prevHasHit = std::exchange(hasHit, found);
    return found;
  }
};

// The same with a ball.
struct SRay : CRay {
  DESCRIBED(SRay, CRay)
  FIELD(radius, float) = 0;

  bool SphereCast(Vector3 from, Vector3 towards, LayerMask layers, Triggers triggers) {
    return Update(Physics::SphereCast(from, radius, towards, maxDistance, layers, &hit, triggers));
  }
};

}  // namespace game
