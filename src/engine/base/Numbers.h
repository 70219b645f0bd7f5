#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <limits>
#include <numbers>
#include <type_traits>

namespace engine {

inline constexpr float kPi = std::numbers::pi_v<float>;
inline constexpr float kDegToRad = kPi / 180;
inline constexpr float kRadToDeg = 180 / kPi;

// NaN becomes 0.
constexpr float Clamp01(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

// Lets the further arguments convert to the type of the first.
template <class T>
using Alike = std::type_identity_t<T>;

// For numbers, vectors and colours. Whole numbers are refused: the result would be cut.
template <class T>
requires(!std::integral<T>) constexpr T LerpUnclamped(T a, Alike<T> b, float t) { return a + (b - a) * t; }

template <class T>
requires(!std::integral<T>) constexpr T Lerp(T a, Alike<T> b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }

constexpr float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

inline float MoveTowards(float a, float b, float step) {
  return std::abs(b - a) <= step ? b : a + std::copysign(1.0f, b - a) * step;
}

// Halves go to the even neighbour.
template <std::floating_point T>
T RoundEven(T value) {
  return std::nearbyint(value);
}

inline float Repeat(float value, float length) { return value - std::floor(value / length) * length; }

inline bool Approximately(float a, float b) {
  return std::abs(a - b) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

}  // namespace engine
