#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

// Something that happens about once in so many calls, without long luck or bad luck.
class PredictiveRandomEvent {
  DESCRIBED(PredictiveRandomEvent)

 public:
  PredictiveRandomEvent() = default;
  PredictiveRandomEvent(float minChance, float maxChance) : min(minChance), max(maxChance) {}

  FIELD(min, float) = 0;  // bounds of the chance in each call
  FIELD(max, float) = 0;

  bool Trigger();
  void Reset();

 private:
  static constexpr int kNotArmed = std::numeric_limits<int>::min();
  int countdown = kNotArmed;
};

// How a hero moves and fights; times in seconds. All who play the hero in a match share one.
struct HeroConfig {
  DESCRIBED(HeroConfig)
  FIELD(heroId, Text);
  FIELD(fullRegenerationInSeconds, float) = 10;  // of health
  FIELD(regenerationFrequency, float) = 0.5f;    // of its steps, and those of stamina
  FIELD(regenerationDelay, float) = 3;           // since the last fighting
  FIELD(refillStaminaDelay, float) = 1;
  FIELD(refillStaminaInSeconds, float) = 2.5f;
  FIELD(staminaConsumption, float) = 0;  // of an action
  FIELD(walkSpeed, float) = 15;
  FIELD(walkAcceleration, float) = 8;
  FIELD(punchDuration, float) = 0.15f;
  FIELD(punchInterval, float) = 0.15f;
  FIELD(kickDuration, float) = 0.3f;
  FIELD(headbuttInterval, float) = 0.4f;
  FIELD(critDamageMultiplier, float) = 3;
  FIELD(dizzinessDuration, float) = 1;
  FIELD(critChance, PredictiveRandomEvent) = {0.08f, 0.12f};
};

}  // namespace game
