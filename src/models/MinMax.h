/*
 * Small value types for a pair of bounds, which test, limit, pick or interpolate numbers between
 * them. Nothing puts the bounds in order, so min is expected not to exceed max.
 */
#pragma once

#include "engine/base/Described.h"
#include "foundation/math/MathX.h"
#include "foundation/math/RandomGenerator.h"

namespace game {

struct MinMaxInt {
  DESCRIBED(MinMaxInt)
  KEY(0, min, int) = 0;
  KEY(1, max, int) = 0;

  // Both ends count: for 2 to 5, the value 5 is in range although Random() yields at most 4.
  bool InRange(int value) const { return min <= value && value <= max; }
  int Random() const { return RandomGenerator::Range(min, max); }  // max is left out, but for equal bounds
  // The upper bound is tested first and wins if the bounds are reversed: with min 5 and max 2, 3
  // becomes 2.
  int Clamp(int value) const { return value > max ? max : value < min ? min : value; }
  bool operator==(const MinMaxInt&) const = default;
};

struct MinMaxFloat {
  DESCRIBED(MinMaxFloat)
  KEY(0, min, float) = 0;
  KEY(1, max, float) = 0;

  bool InRange(float value) const { return min <= value && value <= max; }
  float Random() const { return RandomGenerator::Range(min, max); }
  float Clamp(float value) const { return MathX::Clamp(value, min, max); }
  float Lerp(float t) const { return MathX::Lerp(min, max, t); }
  float InverseLerp(float value) const { return MathX::InverseLerp(min, max, value); }
  bool Approximately(const MinMaxFloat& value) const {
    return MathX::Approximately(min, value.min) && MathX::Approximately(max, value.max);
  }
  // Compares the floats exactly; Approximately() suits bounds that come out of a calculation.
  bool operator==(const MinMaxFloat&) const = default;
};

struct FloatRange {
  DESCRIBED(FloatRange)
  FIELD(from, float) = 0;
  FIELD(to, float) = 0;

  float Lerp(float t) const { return MathX::Lerp(from, to, t); }
  float LerpUnclamped(float t) const { return MathX::LerpUnclamped(from, to, t); }
  bool operator==(const FloatRange&) const = default;
};

}  // namespace game
