#pragma once

#include "match/rules/ModeEventsBase.h"

namespace game {

class PracticeModeEvents : public ModeEventsBase {
  DESCRIBED(PracticeModeEvents, ModeEventsBase)
};

}  // namespace game
