#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// A hero's drawn body.
class PlayerSkinnedMesh : public AutorefMono {
  DESCRIBED(PlayerSkinnedMesh, AutorefMono)
};

}  // namespace game
