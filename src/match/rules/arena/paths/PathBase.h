#pragma once

#include "engine/base/Maths.h"
#include "foundation/core/AutorefMono.h"

namespace game {

// A route through an arena. Places are in the world, distances count from its start.
class PathBase : public AutorefMono {
  DESCRIBED(PathBase, AutorefMono)

 public:
  virtual float Length() const = 0;
  virtual Vector3 GetPositionAtDistance(float distance) const = 0;
  virtual float GetClosestDistance(Vector3 worldPos) const = 0;
  virtual Vector3 GetClosestPoint(Vector3 worldPos) const {
    return GetPositionAtDistance(GetClosestDistance(worldPos));
  }
  virtual Quaternion GetRotationAtDistance(float distance) const = 0;
};

}  // namespace game
