#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

// The football as players see it.
class BallTransform : public MonoSingleton<BallTransform> {
  DESCRIBED(BallTransform, MonoSingleton<BallTransform>)
};

}  // namespace game
