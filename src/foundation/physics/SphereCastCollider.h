#pragma once

#include "foundation/physics/RayCollider.h"

namespace game {

// A sensor that sweeps a ball or two; one without distance rests. They pass through whatever has the sensor's own root.
class SphereCastCollider : public RayCollider<SRay> {
  DESCRIBED(SphereCastCollider, RayCollider<SRay>)

 public:
  FIELD(sray, SRay);
  FIELD(srayOpposite, SRay);
  std::optional<LayerMask> layerMaskFilter;  // in place of layerMask, for the next check only

  void SetDirection(Vector3 worldDirection) { sray.direction = GetTransform()->DirectionToLocal(worldDirection); }

 protected:
  void OnCheck() override;

 private:
  void CheckSray(SRay& ray);
};

}  // namespace game
