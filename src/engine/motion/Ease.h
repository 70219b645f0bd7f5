#pragma once

#include "engine/base/Names.h"

namespace engine {

// How a movement spends its time. The quart entries give the quadratic curve.
enum class Ease {
  Unset = -2,
  Linear = -1,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InSine,
  OutSine,
  InOutSine,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InBounce,
  OutBounce,
  InOutBounce,
  InBack,
  OutBack,
  InOutBack,
  InElastic,
  OutElastic,
  InOutElastic,
};
ENUM_NAMES(Ease, Unset, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart,
           InOutQuart, InQuint, OutQuint, InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc,
           OutCirc, InOutCirc, InBounce, OutBounce, InOutBounce, InBack, OutBack, InOutBack, InElastic, OutElastic,
           InOutElastic)

// From the passed part of the time to the passed part of the way. Some overshoot, and t is not clamped.
using EaseFunction = float (*)(float t);
EaseFunction FunctionOf(Ease ease);  // null for Unset and numbers without a name
float Evaluate(Ease ease, float t);  // 0 for those

}  // namespace engine
