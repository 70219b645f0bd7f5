#pragma once

#include "engine/physics/Path.h"
#include "match/rules/arena/paths/PathBase.h"

namespace game {

// A route that counts every stretch from knot to knot as equally long when it tells how far a place is along it.
class CinemaPath : public PathBase {
  DESCRIBED(CinemaPath, PathBase)

 public:
  FIELD(path, Ref<Path>);
  FIELD(findClosestPointSteps, int) = 100;  // kept; a path samples itself finely enough

  float Length() const override { return path->Length(); }
  Vector3 GetPositionAtDistance(float distance) const override { return path->Point(distance); }
  float GetClosestDistance(Vector3 worldPos) const override;
  Quaternion GetRotationAtDistance(float distance) const override { return path->Rotation(distance); }
};

}  // namespace game
