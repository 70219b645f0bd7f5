#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The root of all that draws a hero.
class PlayerRendererComponents : public AutorefMono {
  DESCRIBED(PlayerRendererComponents, AutorefMono)
};

}  // namespace game
