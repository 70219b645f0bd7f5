#pragma once

#include "foundation/core/Engine.h"

namespace game {

class Hero;
struct SuperpowerConfig;

// Gives simulated heroes the power that they have at their level.
struct SuperpowerMaker {
  static bool TrySpawn(Hero* hero);  // false when it has none
  static bool Spawn(Hero* hero, const SuperpowerConfig& config);
  static void UnSpawn(Hero* hero);
};

}  // namespace game
