#pragma once

#include "match/rules/ModeEventsBase.h"

namespace game {

class ChickenArenaBase;
class ChickenObject;

class ChickenModeEvents : public ModeEventsBase {
  DESCRIBED(ChickenModeEvents, ModeEventsBase)

 public:
  // Who brought it, or none.
  static inline PerWorld<Event<PlayerData*, ChickenObject*, ChickenArenaBase*>> OnChickenEnteredBase, OnChickenLeftBase;
};

}  // namespace game
