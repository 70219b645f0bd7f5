#pragma once

#include "engine/base/Tracked.h"
#include "engine/world/Clock.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero;

// Who last set something on a hero, such as a trap by its switch.
struct IndirectlyAttackedByInfo {
  Ref<Hero> Aggressor;
  double LastAttackTimestamp = 0;  // game time

  void SetAggressor(Hero* hero) {
    Aggressor = hero;
    LastAttackTimestamp = Clock::Now();
  }
  double ElapsedSinceLastAttack() const { return Clock::Now() - LastAttackTimestamp; }
};

}  // namespace game
