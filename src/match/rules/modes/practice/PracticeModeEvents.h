/*
 * A mode's events component that adds nothing to its base.
 */
#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class PracticeModeEvents : public ModeEventsBase {
  DESCRIBED(PracticeModeEvents, ModeEventsBase)
};

}  // namespace game
