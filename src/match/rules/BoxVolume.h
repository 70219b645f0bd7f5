#pragma once

#include "engine/base/Described.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

// A box along the axes.
struct BoxVolume {
  DESCRIBED(BoxVolume)
  FIELD(min, Vector3) = {-1, -1, -1};
  FIELD(max, Vector3) = {1, 1, 1};
};

}  // namespace game
