#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Creates and joins teams.
class CreateTeamsUI : public AutorefMono {
  DESCRIBED(CreateTeamsUI, AutorefMono)
};

}  // namespace game
