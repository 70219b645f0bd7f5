#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// An advertisement covers the screen, so nobody is led elsewhere meanwhile.
struct AdScreen {
  static inline PerWorld<bool> IsOpen;
};

}  // namespace game
