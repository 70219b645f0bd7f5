/*
 * Builds curves from keys with slopes and evaluates them as cubic Hermite pieces, holding the
 * first and last value outside the keys.
 */
#include "engine/base/Curve.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER(CurveKey);
REGISTER(Curve);

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
  // Equal times would divide by zero. From (0, 0) to (2, 6) the slope is 3.
  float slope = startTime == endTime ? 0 : (endValue - startValue) / (endTime - startTime);
  return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

Curve Curve::Ease(float startTime, float startValue, float endTime, float endValue) {
  return {{{startTime, startValue}, {endTime, endValue}}};
}

Curve Curve::Constant(float value) { return {{{0, value}}}; }

float Curve::Evaluate(float time) const {
  auto next =
      std::upper_bound(keys.begin(), keys.end(), time, [](float t, const CurveKey& key) { return t < key.time; });
  // `next` is strictly later than `time`, so the width below is never 0, and of several keys at
  // one time the last counts.
  if (next == keys.begin()) return next == keys.end() ? 0 : next->value;
  const CurveKey& left = *std::prev(next);
  // An infinite slope on either side makes a step: the left value holds until the next key.
  if (next == keys.end() || !std::isfinite(left.out) || !std::isfinite(next->in)) return left.value;

  float width = next->time - left.time;
  float u = (time - left.time) / width, u2 = u * u, u3 = u2 * u;
  return (2 * u3 - 3 * u2 + 1) * left.value + (u3 - 2 * u2 + u) * width * left.out + (3 * u2 - 2 * u3) * next->value +
         (u3 - u2) * width * next->in;
}

}  // namespace engine
