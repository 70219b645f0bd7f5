/*
 * Supplies four components to the shared vector arithmetic, and the ways from and to three.
 */
#pragma once

#include "engine/base/Vector3.h"

namespace engine {

struct Vector4 : Vector<Vector4> {
  float x = 0, y = 0, z = 0, w = 0;

  constexpr Vector4() = default;
  constexpr explicit Vector4(float all) : x(all), y(all), z(all), w(all) {}
  constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  constexpr Vector4(Vector3 v, float w) : x(v.x), y(v.y), z(v.z), w(w) {}
  // Drops w without dividing by it; whoever holds a clip position divides first.
  constexpr explicit operator Vector3() const { return {x, y, z}; }

  static constexpr Vector4 Zero() { return {}; }
  static constexpr Vector4 One() { return Vector4(1); }

  template <class F, class... V>
  static constexpr Vector4 Each(F f, V... v) {
    return {f(v.x...), f(v.y...), f(v.z...), f(v.w...)};
  }
  constexpr float Sum() const { return x + y + z + w; }
};
template <>
inline constexpr const char* kParts<Vector4> = "xyzw";

}  // namespace engine
