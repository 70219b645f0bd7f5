#pragma once

#include "engine/base/Vector3.h"

namespace engine {

struct Ray {
  Vector3 origin;
  Vector3 direction = Vector3::Forward();

  constexpr Vector3 At(float distance) const { return origin + direction * distance; }
};

struct Plane {
  Vector3 normal = Vector3::Up();
  Vector3 point;

  // `distance` counts in lengths of the ray's direction.
  bool Hit(const Ray& ray, float& distance) const {
    float result = Dot(normal, point - ray.origin) / Dot(normal, ray.direction);
    if (!(result >= 0 && std::isfinite(result))) return false;  // a parallel ray divides by 0
    distance = result;
    return true;
  }
  constexpr Vector3 Closest(Vector3 to) const { return to - Project(to - point, normal); }
};

}  // namespace engine
