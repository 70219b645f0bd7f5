/*
 * Spreads a random chance over a countdown of calls, and registers the hero's config and stat
 * types.
 */
#include "models/HeroConfig.h"

#include "foundation/math/MathX.h"
#include "foundation/math/RandomGenerator.h"
#include "models/HeroStats.h"

namespace game {

REGISTER(PredictiveRandomEvent);
REGISTER(HeroConfig);
REGISTER(HeroStats);
REGISTER(ProgressiveUpgradeRequirement);

bool PredictiveRandomEvent::Trigger() {
  if (countdown == kNotArmed) Reset();
  // A chance of zero leaves the countdown unarmed even after Reset(), so this is tested before the
  // decrement, which would overflow the lowest int.
  if (countdown == kNotArmed || --countdown >= 0) return false;
  Reset();
  return true;
}

void PredictiveRandomEvent::Reset() {
  float chance = RandomGenerator::Range(min, max);
  countdown = chance == 0 ? kNotArmed : MathX::RoundToInt(1 / chance);
}

}  // namespace game
