#pragma once

#include "engine/base/Described.h"

namespace game {

struct BalloonPullProperties {
  DESCRIBED(BalloonPullProperties)
  FIELD(projectileSpeed, float) = 12;
  FIELD(pullDuration, float) = 10;
  FIELD(pullRopeDistance, float) = 3;
  FIELD(balloonCount, int) = 3;
  FIELD(damageInPercentagePerBalloon, float) = 0.2f;  // whole times the caster's attack; below 1 each hit pops one
};

}  // namespace game
