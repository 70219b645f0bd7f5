#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class RaceCheckpoint;

class RaceModeEvents : public ModeEventsBase {
  DESCRIBED(RaceModeEvents, ModeEventsBase)

 public:
  static Ref<RaceModeEvents> Instance();  // an error line when there is none
  static bool HasInstance();

  // With its reward. On clients runner and checkpoint may be unknown.
  static inline PerWorld<Event<Ref<PlayerData>, Ref<RaceCheckpoint>, int>> OnPlayerReachedCheckpoint;

  static void RaisePlayerReachedCheckpoint(PlayerData* player, RaceCheckpoint* checkpoint,
                                           int16_t scoreReward);  // host

 private:
  void Reached(uint8_t checkpointId, int16_t scoreReward, uint32_t playerNetId);

 public:
  ClientRpc<uint8_t, int16_t, uint32_t> RpcPlayerReachedCheckpoint{this, "RpcPlayerReachedCheckpoint",
                                                                   &RaceModeEvents::Reached};
};

}  // namespace game
