/*
 * Turns the passed part of a movement's time into the passed part of its way, with a small
 * function for each shape of curve. Evaluate finds the function in a table by the number of the
 * Ease and calls it. Many curves are built from others: an Out curve can be its In curve turned
 * round, and an InOut curve joins two halves that meet at 0.5.
 */
#include "engine/motion/Ease.h"

#include <cmath>

#include "engine/base/Numbers.h"

namespace engine {
namespace {

// With this, Back first falls to about -0.1, near t = 0.42.
constexpr float kOvershoot = 1.70158f;
// InOutBack halves what Back gives, so it needs more to dip as far: about -0.2, halved to -0.1.
constexpr float kOvershootInOut = 2.5949095f;
// One full wave takes 0.4 of the time.
constexpr float kWave = 2 * kPi / 0.4f;

float Linear(float t) { return t; }

float InQuad(float t) { return t * t; }
float OutQuad(float t) { return t * (2 - t); }
float InOutQuad(float t) {
  float u = 2 * t;
  return u < 1 ? 0.5f * u * u : -0.5f * ((u - 1) * (u - 3) - 1);
}

float InCubic(float t) { return t * t * t; }
float OutCubic(float t) { return InCubic(t - 1) + 1; }
float InOutCubic(float t) { return 2 * t < 1 ? 0.5f * InCubic(2 * t) : 0.5f * (InCubic(2 * t - 2) + 2); }

float InQuint(float t) { return t * t * t * t * t; }
float OutQuint(float t) { return InQuint(t - 1) + 1; }
float InOutQuint(float t) { return 2 * t < 1 ? 0.5f * InQuint(2 * t) : 0.5f * (InQuint(2 * t - 2) + 2); }

float InSine(float t) { return 1 - std::cos(t * kPi / 2); }
float OutSine(float t) { return std::sin(t * kPi / 2); }
float InOutSine(float t) { return 0.5f * (1 - std::cos(t * kPi)); }

// Without the case for 0 the curve would begin at 2^-10, about 0.001. OutExpo has the same gap at
// its end.
float InExpo(float t) { return t == 0 ? 0 : std::exp2(10 * (t - 1)); }
float OutExpo(float t) { return t == 1 ? 1 : 1 - std::exp2(-10 * t); }
float InOutExpo(float t) {
  if (t == 0 || t == 1) return t;
  float u = 2 * t - 1;
  return u < 0 ? 0.5f * std::exp2(10 * u) : 0.5f * (2 - std::exp2(-10 * u));
}

// The root needs t within -1 to 1; beyond that the result is NaN.
float InCirc(float t) { return 1 - std::sqrt(1 - t * t); }
float OutCirc(float t) { return std::sqrt(1 - (t - 1) * (t - 1)); }
float InOutCirc(float t) {
  float u = 2 * t;
  return u < 1 ? -0.5f * (std::sqrt(1 - u * u) - 1) : 0.5f * (std::sqrt(1 - (u - 2) * (u - 2)) + 1);
}

float OutBounce(float t) {
  // 7.5625 is 2.75 squared, so the first arc reaches 1 at t = 1 / 2.75. The later floors lie 1/4,
  // 1/16 and 1/64 below 1, which lets neighbouring arcs meet at 1.
  auto arc = [t](float middle, float floor) { return 7.5625f * (t - middle) * (t - middle) + floor; };
  if (t < 1 / 2.75f) return arc(0, 0);
  if (t < 2 / 2.75f) return arc(1.5f / 2.75f, 0.75f);
  if (t < 2.5f / 2.75f) return arc(2.25f / 2.75f, 0.9375f);
  return arc(2.625f / 2.75f, 0.984375f);
}
float InBounce(float t) { return 1 - OutBounce(1 - t); }
float InOutBounce(float t) { return t < 0.5f ? 0.5f * InBounce(2 * t) : 0.5f * OutBounce(2 * t - 1) + 0.5f; }

float Back(float t, float overshoot) { return t * t * ((overshoot + 1) * t - overshoot); }
float InBack(float t) { return Back(t, kOvershoot); }
float OutBack(float t) { return 1 - Back(1 - t, kOvershoot); }
float InOutBack(float t) {
  return t < 0.5f ? 0.5f * Back(2 * t, kOvershootInOut) : 1 - 0.5f * Back(2 - 2 * t, kOvershootInOut);
}

// The wave is shifted by a quarter, 0.1 of 0.4, so that it peaks where the swing is strongest and
// meets 1 there.
float InElastic(float t) { return t == 0 || t == 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.1f) * kWave); }
float OutElastic(float t) { return t == 0 || t == 1 ? t : std::exp2(-10 * t) * std::sin((t - 0.1f) * kWave) + 1; }
float InOutElastic(float t) {
  float v = 2 * t - 1, wave = std::sin((v - 0.1f) * kWave);
  return v < 0 ? -0.5f * std::exp2(10 * v) * wave : 0.5f * std::exp2(-10 * v) * wave + 1;
}

// By value, from Linear on.
constexpr EaseFunction kFunctions[] = {
    Linear,      InQuad,    OutQuad,   InOutQuad, InCubic,    OutCubic,   InOutCubic,   InQuad,
    OutQuad,     InOutQuad, InQuint,   OutQuint,  InOutQuint, InSine,     OutSine,      InOutSine,
    InExpo,      OutExpo,   InOutExpo, InCirc,    OutCirc,    InOutCirc,  InBounce,     OutBounce,
    InOutBounce, InBack,    OutBack,   InOutBack, InElastic,  OutElastic, InOutElastic,
};

}  // namespace

EaseFunction FunctionOf(Ease ease) {
  // Linear is -1 and gets place 0, InQuart is 6 and gets place 7, Unset gets -1 and so null. A new
  // Ease needs its function at the matching place in the table.
  int place = int(ease) - int(Ease::Linear);
  return place >= 0 && place < int(std::size(kFunctions)) ? kFunctions[place] : nullptr;
}

float Evaluate(Ease ease, float t) {
  EaseFunction function = FunctionOf(ease);
  return function ? function(t) : 0;
}

}  // namespace engine
