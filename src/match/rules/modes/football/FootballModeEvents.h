#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class BallController;
class LocalTeamGoalpost;

enum class FootballEventType : uint8_t { None = 0, Pass = 2, Shoot = 4, Strike = 8, Goal = 16, GoalInterception = 32 };
ENUM_NAMES(FootballEventType, None, Pass, Shoot, Strike, Goal, GoalInterception)

class FootballModeEvents : public ModeEventsBase {
  DESCRIBED(FootballModeEvents, ModeEventsBase)

 public:
  static Ref<FootballModeEvents> Instance();  // an error line when there is none
  static bool HasInstance();

  static inline PerWorld<Event<FootballEventType, Ref<PlayerData>>> OnFootbalEvent;              // by whom
  static inline PerWorld<Event<int, Ref<PlayerData>, Ref<PlayerData>>> OnGoalkeeperChanged;      // team, former, new
  static inline PerWorld<Event<Ref<BallController>, Ref<LocalTeamGoalpost>>> OnBallHitCrossbar;  // the ball: host only
  static inline PerWorld<Event<Ref<PlayerData>, Ref<PlayerData>>>
      OnBallOwnerChanged;  // former, new; either may be none

  // By controller ids.
  static void RaiseOnGoalkeeperChanged(int teamId, uint8_t previousId, uint8_t currentId);
  static void RaiseOnBallOwnerChanged(uint8_t previousId, uint8_t currentId);
  void RaiseOnFootballEvent(FootballEventType type, Ref<PlayerData> player);  // host, for all peers

 private:
  void Hear(FootballEventType type, uint32_t playerNetId);

 public:
  ClientRpc<FootballEventType, uint32_t> RpcOnFootballEvent{this, "RpcOnFootballEvent", &FootballModeEvents::Hear};
};

}  // namespace game
