#pragma once

#include "foundation/core/Engine.h"

namespace game {

class Hero;

struct SuperpowerMaker {
  static bool TrySpawn(Hero* hero);  // false when it has none
  static void UnSpawn(Hero* hero);
};

}  // namespace game
