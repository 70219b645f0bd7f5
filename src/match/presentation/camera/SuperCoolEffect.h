#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// The kill cam.
struct SuperCoolEffect {
  static inline PerWorld<Event<>> OnStop;
};

}  // namespace game
