#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

struct CloneProperties {
  DESCRIBED(CloneProperties)
  FIELD(maxCloneCount, int) = 3;
  FIELD(maxLifetime, float) = 30;        // seconds in which age takes all its health
  FIELD(relativeSpawnLvl, bool) = true;  // `spawnLvl` counts from its owner's level
  FIELD(spawnLvl, int) = 0;
};

}  // namespace game
