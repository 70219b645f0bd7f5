#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class CrownObject;

class CrownModeEvents : public ModeEventsBase {
  DESCRIBED(CrownModeEvents, ModeEventsBase)

 public:
  static Ref<CrownModeEvents> Instance();  // an error line when there is none
  static bool HasInstance();

  // Who wears it now, and who was the last to lose it. Either may be none.
  static inline PerWorld<Event<Ref<PlayerData>, Ref<PlayerData>, CrownObject*>> OnCrownOwnerChanged;

  static void RaiseOnCrownOwnerChanged(uint32_t newOwnerId, uint32_t oldOwnerId, CrownObject* crown);
};

}  // namespace game
