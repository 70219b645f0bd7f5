#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// One of the team, on his podium.
class TeamMemberVisualizer : public AutorefMono {
  DESCRIBED(TeamMemberVisualizer, AutorefMono)
};

}  // namespace game
