/*
 * Holds colors as four floats to calculate with and as four bytes, with implicit conversion both
 * ways. Going to bytes clamps and rounds, so values outside 0 to 1 are lost, while bytes survive
 * the way to floats and back.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/base/Vector.h"

namespace engine {

struct Color : Vector<Color> {
  float r = 0, g = 0, b = 0, a = 0;

  // Transparent, as alpha is 0 here; the constructor below makes an opaque color unless told
  // otherwise.
  constexpr Color() = default;
  constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}

  static constexpr Color Clear() { return {}; }
  static constexpr Color Black() { return {0, 0, 0}; }
  static constexpr Color Gray() { return {0.5f, 0.5f, 0.5f}; }
  static constexpr Color White() { return {1, 1, 1}; }
  static constexpr Color Red() { return {1, 0, 0}; }
  static constexpr Color Green() { return {0, 1, 0}; }
  static constexpr Color Blue() { return {0, 0, 1}; }
  static constexpr Color Yellow() { return {1, 1, 0}; }
  static constexpr Color Cyan() { return {0, 1, 1}; }
  static constexpr Color Magenta() { return {1, 0, 1}; }

  template <class F, class... V>
  static constexpr Color Each(F f, V... v) {
    // Calls f once for each component with that component of all arguments: for two colors, r is
    // f(x.r, y.r).
    return {f(v.r...), f(v.g...), f(v.b...), f(v.a...)};
  }
  constexpr float Sum() const { return r + g + b + a; }
};
template <>
inline constexpr const char* kParts<Color> = "rgba";

struct Color32 {
  uint8_t r = 0, g = 0, b = 0, a = 0;

  constexpr Color32() = default;
  constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
  Color32(Color color) : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}
  constexpr operator Color() const { return Color(r, g, b, a) / 255; }
  friend constexpr bool operator==(const Color32&, const Color32&) = default;

 private:
  // Clamped first, because casting a float too large for uint8_t is undefined: 0.2 becomes 51 and
  // 3 becomes 255.
  static uint8_t Byte(float component) { return static_cast<uint8_t>(RoundEven(Clamp01(component) * 255)); }
};

std::optional<Color> ParseColor(std::string_view text);  // "#RGB", "#RRGGBB", "#RRGGBBAA"

}  // namespace engine
