/*
 * Does the angle arithmetic for a prize wheel. Choose picks where it stops and which angle it
 * finally shows, Landing fits that stop to the run of the flick, and After adds the second move of
 * a near miss.
 */
#include "menu/economy/wheel/WheelStop.h"

#include "engine/base/Numbers.h"
#include "engine/world/Random.h"

namespace game {

MinMaxFloat WheelStop::BoundsOf(int slot, int count) {
  float width = 360.0f / float(count);
  return {width * (float(slot) - 0.5f), width * (float(slot) + 0.5f)};
}

int WheelStop::SlotAt(float angle, int count) {
  // With 8 slots the range is -22.5 to 337.5, so 350 becomes -10 and falls into slot 0.
  angle = Repeat360(angle, BoundsOf(0, count).min, BoundsOf(count - 1, count).max);
  for (int slot = 0; slot < count; ++slot)
    if (BoundsOf(slot, count).InRange(angle)) return slot;
  return -1;
}

float WheelStop::Repeat360(float value, float min, float max) {
  while (value > max) value -= 360;
  while (value < min) value += 360;
  return value;
}

float WheelStop::ShortTurn(float degrees) { return Repeat360(Repeat(degrees, 360), -180, 180); }

WheelStop::Aim WheelStop::Choose(int target, int count, int step, float margin, FunctionRef<bool(int)> isEmpty) {
  // Adding count keeps the index from going negative with a step of -1.
  auto slotAfter = [&](int steps) { return (target + steps * step + count) % count; };
  int candidates = 1;
  while (candidates < count && isEmpty(slotAfter(candidates))) ++candidates;
  int picked = slotAfter(Random::Int(0, candidates));
  float stop = BoundsOf(picked, count).Lerp(Random::Float(margin, 1 - margin));
  return {stop, picked == target ? stop : BoundsOf(target, count).Lerp(0.5f)};
}

float WheelStop::Landing(float angle, float stopRotation) { return angle + ShortTurn(stopRotation - angle); }

float WheelStop::After(float end, Aim aim, float velocity, SecondMove move) {
  if (std::abs(aim.stopRotation - aim.finalRotation) <= 1) return end;
  float gap = aim.finalRotation - end;
  if (move == SecondMove::Upwards) return end + Repeat360(gap, 0, 360);
  // From 1000 to a final 90 forwards: the gap of -910 leaves -190, plus 360 ends at 1170, which
  // shows 90.
  return end + std::fmod(gap, 360.0f) + (velocity < 0 ? -360.0f : 360.0f);
}

}  // namespace game
