#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The choice of modes.
class EventsUI : public AutorefMono {
  DESCRIBED(EventsUI, AutorefMono)
};

}  // namespace game
