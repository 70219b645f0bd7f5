#pragma once

#include "engine/base/Described.h"
#include "engine/base/Names.h"
#include "foundation/core/Engine.h"

namespace game {

enum class ShadowType { Box, Circle, Custom1 };  // the last: long bodies
ENUM_NAMES(ShadowType, Box, Circle, Custom1)

// The atlas pictures of one shape, from the sharpest on the ground to the most faded.
struct DecalShadowSettings {
  DESCRIBED(DecalShadowSettings)
  FIELD(type, ShadowType) = ShadowType::Box;
  FIELD(atlasMinIndex, int) = 0;
  FIELD(atlasMaxIndex, int) = 0;
};

}  // namespace game
