#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game::GeometryTools {

// On a level circle; t runs once around it from 0 to 1, beginning towards x.
inline Vector3 GetPointAtRadiusYAxis(Vector3 center, float radius, float t) {
  return center + Vector3(std::cos(2 * kPi * t), 0, std::sin(2 * kPi * t)) * radius;
}

}  // namespace game::GeometryTools
