#pragma once

#include "engine/base/Vector2.h"

namespace engine {

struct Rect : Components<Rect> {
  float x = 0, y = 0, width = 0, height = 0;

  constexpr Rect() = default;
  constexpr Rect(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
  constexpr Rect(Vector2 corner, Vector2 size) : Rect(corner.x, corner.y, size.x, size.y) {}

  constexpr Vector2 Min() const { return {x, y}; }
  constexpr Vector2 Max() const { return {x + width, y + height}; }
  constexpr Vector2 Size() const { return {width, height}; }
  constexpr Vector2 Center() const { return Min() + Size() / 2; }

  // The upper edges lie outside: side by side, only one has the point.
  constexpr bool Contains(Vector2 point) const {
    return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
  }
  constexpr bool Overlaps(const Rect& other) const {
    return x < other.x + other.width && other.x < x + width && y < other.y + other.height && other.y < y + height;
  }
  // What both have; without height or width where they don't meet.
  constexpr Rect Cut(const Rect& other) const {
    Vector2 low = engine::Max(Min(), other.Min());
    return {low, engine::Max(engine::Min(Max(), other.Max()) - low, Vector2())};
  }
  friend constexpr bool operator==(const Rect& a, const Rect& b) { return a.Min() == b.Min() && a.Size() == b.Size(); }
};
template <>
inline constexpr const char* kParts<Rect> = "xywh";

}  // namespace engine
