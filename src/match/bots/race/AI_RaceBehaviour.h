#pragma once

#include "match/bots/AI_States.h"

namespace game {

class AI_RaceBehaviour;
class AI_RacePath;
struct PlayerProgress;

class AI_Race_Idle : public AI_State {
 public:
  explicit AI_Race_Idle(AI_RaceBehaviour& behaviour);
  void Start() override { Update(); }
  void Update() override;

 private:
  AI_RaceBehaviour& m_Race;
};

// From waypoint to waypoint. At each it looks where the people are: ahead of them it dawdles, far behind it catches up.
class AI_Race_RunToCheckpoint : public AI_State {
 public:
  explicit AI_Race_RunToCheckpoint(AI_RaceBehaviour& behaviour);
  void Start() override;
  void Update() override;

  Ref<AI_RacePath> racePath;
  int racePointIdx = 0;

 private:
  bool TryCatchUp(PlayerProgress& own, const PlayerProgress& last);
  bool TryDawdle(const PlayerProgress& own, const PlayerProgress& lead);
  void HeadFor(int pointIndex);

  AI_RaceBehaviour& m_Race;
};

// Runs, and hits whoever is in reach on the way.
class AI_RaceBehaviour : public AI_Behaviour {
 public:
  AI_Race_Idle idle{*this};
  AI_Race_RunToCheckpoint runToCheckpoint{*this};
  AI_Attacking attacking{*this};
  AI_RunToSafeSpot runToSafeSpot{*this};
  AI_RandomAction randomAction{*this};
  AI_Revive revive{*this};
  AI_ReviveTeammate reviveTeammate{*this};

  AI_State& Idle() override { return idle; }

 private:
  void OnInitialize() override;
};

}  // namespace game
