#pragma once

#include <vector>

namespace engine {

// `in` and `out` are the slopes with which the curve arrives and leaves.
struct CurveKey {
  float time = 0, value = 0, in = 0, out = 0;
};

struct Curve {
  using Keys = std::vector<CurveKey>;
  Keys keys;  // by rising time

  static Curve Linear(float startTime, float startValue, float endTime, float endValue);
  static Curve Ease(float startTime, float startValue, float endTime, float endValue);
  static Curve Constant(float value);

  float Evaluate(float time) const;
};

}  // namespace engine
