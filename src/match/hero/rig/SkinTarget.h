#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// A model that wears skins.
class SkinTarget : public AutorefMono {
  DESCRIBED(SkinTarget, AutorefMono)
};

}  // namespace game
