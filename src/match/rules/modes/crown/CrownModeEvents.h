#pragma once

#include "match/rules/ModeEventsBase.h"

namespace game {

class CrownObject;

class CrownModeEvents : public ModeEventsBase {
  DESCRIBED(CrownModeEvents, ModeEventsBase)

 public:
  static inline PerWorld<Event<Ref<PlayerData>, Ref<PlayerData>, CrownObject*>> OnCrownOwnerChanged;  // new, former
};

}  // namespace game
