/*
 * A 4 by 4 matrix of four columns that starts as the identity and multiplies vectors standing on
 * its right. In a * b it is therefore b that acts first.
 */
#pragma once

#include "engine/base/Quaternion.h"
#include "engine/base/Vector4.h"

namespace engine {

struct Matrix4 {
  Vector4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0}, w{0, 0, 0, 1};  // columns

  static Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale = Vector3::One());

  // All zero when something is flattened to nothing.
  Matrix4 Inverse() const;
  // A w of 1 adds the fourth column, which is the position in a matrix from Pose; Direction passes
  // 0 and is only turned and scaled.
  constexpr Vector3 Point(Vector3 point) const { return Vector3(*this * Vector4(point, 1)); }
  constexpr Vector3 Direction(Vector3 direction) const { return Vector3(*this * Vector4(direction, 0)); }

  friend constexpr Vector4 operator*(const Matrix4& m, Vector4 v) {
    return m.x * v.x + m.y * v.y + m.z * v.z + m.w * v.w;
  }
  friend constexpr Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    return {a * b.x, a * b.y, a * b.z, a * b.w};
  }
  friend constexpr bool operator==(const Matrix4&, const Matrix4&) = default;
};

}  // namespace engine
