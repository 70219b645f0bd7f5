/*
 * Supplies the two components that the shared vector arithmetic works on.
 */
#pragma once

#include "engine/base/Vector.h"

namespace engine {

struct Vector2 : Vector<Vector2> {
  // Nothing but floats, in the order of the names in kParts, since operator[] counts through them
  // in memory.
  float x = 0, y = 0;

  constexpr Vector2() = default;
  constexpr explicit Vector2(float all) : x(all), y(all) {}
  constexpr Vector2(float x, float y) : x(x), y(y) {}

  static constexpr Vector2 Zero() { return {}; }
  static constexpr Vector2 One() { return Vector2(1); }
  static constexpr Vector2 Right() { return {1, 0}; }
  static constexpr Vector2 Up() { return {0, 1}; }

  // Takes as many vectors as f has parameters: one to negate, two to add.
  template <class F, class... V>
  static constexpr Vector2 Each(F f, V... v) {
    return {f(v.x...), f(v.y...)};
  }
  constexpr float Sum() const { return x + y; }
};
template <>
inline constexpr const char* kParts<Vector2> = "xy";

}  // namespace engine
