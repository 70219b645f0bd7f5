#pragma once

#include "match/rules/ModeEventsBase.h"

namespace game {

class RaceCheckpoint;

class RaceModeEvents : public ModeEventsBase {
  DESCRIBED(RaceModeEvents, ModeEventsBase)

 public:
  static inline PerWorld<Event<PlayerData*, RaceCheckpoint*, int>> OnPlayerReachedCheckpoint;  // with its reward
};

}  // namespace game
