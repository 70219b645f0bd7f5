#pragma once

#include "foundation/physics/RayCollider.h"

namespace game {

// A sensor with one ray.
class SingleRayCollider : public RayCollider<CRay> {
  DESCRIBED(SingleRayCollider, RayCollider<CRay>)

 public:
  FIELD(worldSpaceDirection, bool) = false;  // the ray's direction doesn't turn with the object
  FIELD(cray, CRay);

  void SetDirection(Vector3 worldDirection) { cray.direction = GetTransform()->DirectionToLocal(worldDirection); }

 protected:
  void OnCheck() override;
};

}  // namespace game
