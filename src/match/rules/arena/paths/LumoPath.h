#pragma once

#include "engine/physics/Path.h"
#include "match/rules/arena/paths/PathBase.h"

namespace game {

// A route along a smooth path, measured by its true length. Distances beyond it stop at its ends.
class LumoPath : public PathBase {
  DESCRIBED(LumoPath, PathBase)

 public:
  FIELD(path, Ref<Path>);

  float Length() const override { return path->Length(); }
  Vector3 GetPositionAtDistance(float distance) const override { return path->Point(distance); }
  float GetClosestDistance(Vector3 worldPos) const override { return path->Closest(worldPos); }
  Quaternion GetRotationAtDistance(float distance) const override { return path->Rotation(distance); }
};

}  // namespace game
