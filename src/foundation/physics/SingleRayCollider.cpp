/*
 * Casts the sensor's one ray from its object's place and tells listeners how its hit changed.
 */
#include "foundation/physics/SingleRayCollider.h"

namespace game {

REGISTER(SingleRayCollider);

void SingleRayCollider::OnCheck() {
  const Transform& own = *GetTransform();
  cray.Raycast(own.ToWorld(cray.origin), worldSpaceDirection ? cray.direction : own.DirectionToWorld(cray.direction),
               layerMask, triggerInteraction);
  Tell(cray);
}

}  // namespace game
