#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Shows the chosen modes and leads to their choice.
class SelectGameModesButton : public AutorefMono {
  DESCRIBED(SelectGameModesButton, AutorefMono)
};

}  // namespace game
