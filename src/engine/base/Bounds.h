/*
 * Keeps an axis-aligned box as center and half size, so that both tests compare one distance per
 * axis.
 */
#pragma once

#include "engine/base/Vector3.h"

namespace engine {

struct Bounds {
  Vector3 center;
  Vector3 extents;  // half the size

  static constexpr Bounds Between(Vector3 min, Vector3 max) { return {(min + max) / 2, (max - min) / 2}; }

  constexpr Vector3 Min() const { return center - extents; }
  constexpr Vector3 Max() const { return center + extents; }
  constexpr Vector3 Size() const { return extents * 2; }

  constexpr bool Contains(Vector3 point) const { return Reaches(point, extents); }
  // Boxes that only touch count too: centers 3 apart with extents 1 and 2 give 3 <= 3.
  constexpr bool Overlaps(const Bounds& other) const { return Reaches(other.center, extents + other.extents); }
  constexpr void Include(const Bounds& other) {
    *this = Between(engine::Min(Min(), other.Min()), engine::Max(Max(), other.Max()));
  }
  // A point is a box without size. The old box stays inside, so begin with one around the first
  // point.
  constexpr void Include(Vector3 point) { Include(Bounds{point, {}}); }

  friend constexpr bool operator==(const Bounds&, const Bounds&) = default;

 private:
  constexpr bool Reaches(Vector3 point, Vector3 reach) const {
    Vector3 away = point - center;
    return std::abs(away.x) <= reach.x && std::abs(away.y) <= reach.y && std::abs(away.z) <= reach.z;
  }
};

}  // namespace engine
