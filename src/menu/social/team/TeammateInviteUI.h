#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Suggests a friend for an empty podium.
class TeammateInviteUI : public AutorefMono {
  DESCRIBED(TeammateInviteUI, AutorefMono)
};

}  // namespace game
