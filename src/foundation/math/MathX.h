/*
 * Small number helpers on top of the engine's own: limits, comparison, rounding and conversion to
 * int. The rounding functions stay in float, and their ToInt forms pass the result through one
 * conversion that saturates.
 */
#pragma once

#include "engine/base/List.h"
#include "engine/base/Numbers.h"
#include "foundation/core/Engine.h"

// The numbers' helpers of the backend library, which works without a world.
namespace game::MathX {

inline constexpr float FloatMinNormal = std::numeric_limits<float>::min();
inline constexpr float FloatMinDenormal = std::numeric_limits<float>::denorm_min();
inline constexpr bool IsFlushToZeroEnabled = FloatMinDenormal == 0;
// The smallest positive float that this build can tell from 0. Where denormals count as 0, that is
// the smallest normal one.
inline constexpr float Epsilon = IsFlushToZeroEnabled ? FloatMinNormal : FloatMinDenormal;

using engine::Approximately, engine::Clamp01, engine::InverseLerp, engine::Lerp, engine::LerpUnclamped,
    engine::MoveTowards;

// The lower bound is tested first, so it wins if the bounds are crossed. NaN fails both tests and
// comes back as it is.
template <class T>
constexpr T Clamp(T value, Alike<T> min, Alike<T> max) {
  return value < min ? min : value > max ? max : value;
}

template <class T>
constexpr T Min(T a, Alike<T> b) {
  return b < a ? b : a;
}
template <class T>
constexpr T Max(T a, Alike<T> b) {
  return a < b ? b : a;
}
template <class T>
T Min(const List<T>& values) {  // 0 of none, like Max
  return values.IsEmpty() ? T() : *std::min_element(values.begin(), values.end());
}
template <class T>
T Max(const List<T>& values) {
  return values.IsEmpty() ? T() : *std::max_element(values.begin(), values.end());
}

inline float Ceil(float f) { return std::ceil(f); }
inline float Floor(float f) { return std::floor(f); }
inline float Round(float f) { return RoundEven(f); }

// Casting a float outside the range of int is undefined, so both ends are tested first. 2147483648
// is the first float too large, while -2147483648 still fits.
constexpr int ToInt(float whole) {  // the nearest there is; 0 for NaN
  if (whole >= 0x1p31f) return std::numeric_limits<int>::max();
  return whole >= -0x1p31f ? int(whole) : whole < 0 ? std::numeric_limits<int>::min() : 0;
}
inline int CeilToInt(float f) { return ToInt(Ceil(f)); }
inline int FloorToInt(float f) { return ToInt(Floor(f)); }
inline int RoundToInt(float f) { return ToInt(Round(f)); }

// Zero counts as positive, so the result is never 0. NaN gives -1.
constexpr float Sign(float f) { return f >= 0 ? 1 : -1; }
inline float Pow(float f, float p) { return float(std::pow(double(f), double(p))); }

}  // namespace game::MathX
