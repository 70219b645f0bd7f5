#pragma once

#include "engine/motion/Ease.h"
#include "foundation/core/Engine.h"

namespace game {

using Easing = engine::Ease;
using EasingDelegate = engine::EaseFunction;

// The engine's curves under the names that the game has for them.
namespace EasingFunctions {

using engine::Evaluate;
inline EasingDelegate Get(Easing easing) { return engine::FunctionOf(easing); }  // null without a curve
inline float Linear(float k) { return k; }

template <Easing kIn, Easing kOut, Easing kInOut>
struct Family {
  static float In(float k) { return Evaluate(kIn, k); }
  static float Out(float k) { return Evaluate(kOut, k); }
  static float InOut(float k) { return Evaluate(kInOut, k); }
};

struct Quadratic : Family<Easing::InQuad, Easing::OutQuad, Easing::InOutQuad> {
  static float Bezier(float k, float c) { return k * k + (1 - k) * 2 * c * k; }
};
// No value of Easing leads here: those for quart curves are quadratic.
struct Quartic {
  static float In(float k) { return k * k * k * k; }
  static float Out(float k) { return 1 - In(k - 1); }
  static float InOut(float k) { return k < 0.5f ? 0.5f * In(2 * k) : -0.5f * (In(2 * k - 2) - 2); }
};
using Cubic = Family<Easing::InCubic, Easing::OutCubic, Easing::InOutCubic>;
using Quintic = Family<Easing::InQuint, Easing::OutQuint, Easing::InOutQuint>;
using Sinusoidal = Family<Easing::InSine, Easing::OutSine, Easing::InOutSine>;
using Exponential = Family<Easing::InExpo, Easing::OutExpo, Easing::InOutExpo>;
using Circular = Family<Easing::InCirc, Easing::OutCirc, Easing::InOutCirc>;
using Bounce = Family<Easing::InBounce, Easing::OutBounce, Easing::InOutBounce>;
struct Back : Family<Easing::InBack, Easing::OutBack, Easing::InOutBack> {
  static constexpr float s = 1.70158f, s2 = 2.5949095f;  // how far it overshoots
};
using Elastic = Family<Easing::InElastic, Easing::OutElastic, Easing::InOutElastic>;

}  // namespace EasingFunctions
}  // namespace game
