#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Where the player writes to support.
class SupportWindow : public AutorefMono {
  DESCRIBED(SupportWindow, AutorefMono)
};

}  // namespace game
