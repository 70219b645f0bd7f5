#pragma once

#include "engine/base/PerWorld.h"

namespace engine {

struct TouchScreen {
  static inline PerWorld<bool> IsPresent;  // as the window found it; a touchpad is none
};

}  // namespace engine
