#pragma once

#include "engine/base/Described.h"

namespace engine {

// `in` and `out` are the slopes with which the curve arrives and leaves.
struct CurveKey {
  DESCRIBED(CurveKey)
  FIELD(time, float) = 0;
  FIELD(value, float) = 0;
  FIELD(in, float) = 0;
  FIELD(out, float) = 0;
};

struct Curve {
  DESCRIBED(Curve)
  FIELD(keys, List<CurveKey>);  // by rising time

  static Curve Linear(float startTime, float startValue, float endTime, float endValue);
  static Curve Ease(float startTime, float startValue, float endTime, float endValue);
  static Curve Constant(float value);

  float Evaluate(float time) const;
};

}  // namespace engine
