#pragma once

#include "engine/base/Maths.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A route through an arena. Places are in the world, distances count from its start.
class PathBase : public Component {
  DESCRIBED(PathBase, Component)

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
