#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Name, health and energy above a hero.
class PlayerStatusUI : public AutorefMono {
  DESCRIBED(PlayerStatusUI, AutorefMono)
};

}  // namespace game
