#pragma once

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero;
class InputState;

// A hero as its character knows it, which stands on the same object.
struct IHero {
  virtual ~IHero() = default;
  virtual Ref<Hero> AsHero() = 0;
  virtual InputState& Controls() = 0;
};

}  // namespace game
