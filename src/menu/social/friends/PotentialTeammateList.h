#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The friends who can be invited.
class PotentialTeammateList : public AutorefMono {
  DESCRIBED(PotentialTeammateList, AutorefMono)
};

}  // namespace game
