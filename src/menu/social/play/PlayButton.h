#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Starts the search for a match.
class PlayButton : public AutorefMono {
  DESCRIBED(PlayButton, AutorefMono)
};

}  // namespace game
