#pragma once

#include <utility>

#include "engine/base/Vector3.h"

namespace engine {

struct Quaternion : Components<Quaternion> {
  float x = 0, y = 0, z = 0, w = 1;

  constexpr Quaternion() = default;
  constexpr Quaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  constexpr Quaternion(Vector3 v, float w) : x(v.x), y(v.y), z(v.z), w(w) {}

  static constexpr Quaternion Identity() { return {}; }
};
template <>
inline constexpr const char* kParts<Quaternion> = "xyzw";

constexpr float Dot(Quaternion p, Quaternion q) { return p.x * q.x + p.y * q.y + p.z * q.z + p.w * q.w; }

constexpr bool operator==(Quaternion p, Quaternion q) {
  float dot = Dot(p, q);
  return dot > 0.999999f || dot < -0.999999f;
}

// First `q`, then `p`.
constexpr Quaternion operator*(Quaternion p, Quaternion q) {
  return {p.w * q.x + p.x * q.w + p.y * q.z - p.z * q.y, p.w * q.y + p.y * q.w + p.z * q.x - p.x * q.z,
          p.w * q.z + p.z * q.w + p.x * q.y - p.y * q.x, p.w * q.w - p.x * q.x - p.y * q.y - p.z * q.z};
}

constexpr Quaternion& operator*=(Quaternion& p, Quaternion q) { return p = p * q; }

constexpr Vector3 operator*(Quaternion q, Vector3 v) {
  Vector3 axis(q.x, q.y, q.z);
  Vector3 twice = 2 * Cross(axis, v);
  return v + q.w * twice + Cross(axis, twice);
}

// Of a rotation: its length is 1.
constexpr Quaternion Inverse(Quaternion q) { return {-q.x, -q.y, -q.z, q.w}; }

constexpr bool IsFinite(Quaternion q) { return Dot(q, {0, 0, 0, 0}) == 0; }

Quaternion Normalized(Quaternion q);

// All of these go the short way.
Quaternion LerpUnclamped(Quaternion p, Quaternion q, float t);
Quaternion SlerpUnclamped(Quaternion p, Quaternion q, float t);
inline Quaternion Lerp(Quaternion p, Quaternion q, float t) { return LerpUnclamped(p, q, Clamp01(t)); }
inline Quaternion Slerp(Quaternion p, Quaternion q, float t) { return SlerpUnclamped(p, q, Clamp01(t)); }
Quaternion RotateTowards(Quaternion p, Quaternion q, float degrees);
float Angle(Quaternion p, Quaternion q);

// Turns about z, then x, then y.
Quaternion Euler(float x, float y, float z);
inline Quaternion Euler(Vector3 degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
// Each from 0 up to, but not including, 360.
Vector3 EulerAngles(Quaternion q);

Quaternion AngleAxis(float degrees, Vector3 axis);
std::pair<float, Vector3> ToAngleAxis(Quaternion q);

// z along `forward`, y as near `up` as it goes.
Quaternion Look(Vector3 forward, Vector3 up = Vector3::Up());
// The shortest turn that takes the direction of `a` to that of `b`.
Quaternion FromTo(Vector3 a, Vector3 b);

}  // namespace engine
