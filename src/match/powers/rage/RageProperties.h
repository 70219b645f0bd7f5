/*
 * Holds the tunable numbers of a rage, which RageTargetController copies on each Apply so that its
 * subclasses can read the multipliers later.
 */
#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

struct RageProperties {
  DESCRIBED(RageProperties)
  FIELD(duration, float) = 12;
  FIELD(lunchInfectionRadius, float) = 3.2f;  // in its first second
  FIELD(infectionRadius, float) = 2;
  FIELD(rageWalkSpeedMultiplier, float) = 1.5f;
  FIELD(rageAttackMultiplier, float) = 1.5f;
  FIELD(ragePunchIntervalMultiplier, float) = 0.15f;
  FIELD(rageHeadbuttIntervalMultiplier, float) = 0.15f;
};

}  // namespace game
