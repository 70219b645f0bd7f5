#pragma once

#include "engine/base/Vector2.h"

namespace engine {

struct Vector3 : Vector<Vector3> {
  float x = 0, y = 0, z = 0;

  constexpr Vector3() = default;
  constexpr explicit Vector3(float all) : x(all), y(all), z(all) {}
  constexpr Vector3(float x, float y, float z) : x(x), y(y), z(z) {}
  constexpr Vector3(Vector2 v) : x(v.x), y(v.y) {}
  constexpr explicit operator Vector2() const { return {x, y}; }

  static constexpr Vector3 Zero() { return {}; }
  static constexpr Vector3 One() { return Vector3(1); }
  static constexpr Vector3 Right() { return {1, 0, 0}; }
  static constexpr Vector3 Up() { return {0, 1, 0}; }
  static constexpr Vector3 Forward() { return {0, 0, 1}; }

  template <class F, class... V>
  static constexpr Vector3 Each(F f, V... v) {
    return {f(v.x...), f(v.y...), f(v.z...)};
  }
  constexpr float Sum() const { return x + y + z; }
};
template <>
inline constexpr const char* kParts<Vector3> = "xyz";

constexpr Vector3 Cross(Vector3 a, Vector3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Positive when `axis` looks along a×b; for flat vectors: counter-clockwise.
inline float SignedAngle(Vector3 a, Vector3 b, Vector3 axis = Vector3::Forward()) {
  return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

// Turns the direction by at most `degrees` and changes the length by at most `grow`.
Vector3 RotateTowards(Vector3 a, Vector3 b, float degrees, float grow);

// Turns the direction evenly and blends the length.
Vector3 SlerpUnclamped(Vector3 a, Vector3 b, float t);
inline Vector3 Slerp(Vector3 a, Vector3 b, float t) { return SlerpUnclamped(a, b, Clamp01(t)); }

}  // namespace engine
