#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The effects that a hero carries along.
class PlayerParticles : public AutorefMono {
  DESCRIBED(PlayerParticles, AutorefMono)
};

}  // namespace game
