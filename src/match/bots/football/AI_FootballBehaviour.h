#pragma once

#include "foundation/math/RandomValue.h"
#include "match/bots/AI_States.h"
#include "models/MinMax.h"

namespace game {

class AI_FootballBehaviour;
class BallController;
class Goalpost;
struct IFootballEventRecord;

class AI_Football_Idle : public AI_State {
 public:
  explicit AI_Football_Idle(AI_FootballBehaviour& behaviour);
  void Update() override;

 private:
  AI_FootballBehaviour& m_Football;
};

// Knocks somebody out, and leaves it at that.
class AI_Football_Attacking : public AI_Attacking {
 public:
  using AI_Attacking::AI_Attacking;
  void Start() override;
};

// Takes the ball to a place before the other goal, and shoots.
class AI_Football_AttackTheGoalpost : public AI_State {
 public:
  using AI_State::AI_State;
  void Start() override;
  void Update() override;
  void Finish() override { StandStill(); }

 private:
  static constexpr MinMaxFloat shootDistance{3, 20};
};

// Stands between the own goal and the ball, until that comes near.
class AI_Football_ProtectGoalpost : public AI_State {
 public:
  explicit AI_Football_ProtectGoalpost(AI_FootballBehaviour& behaviour);
  void Start() override;
  void Update() override;
  void Finish() override;

 private:
  void TakePosition(Vector3 ball);

  AI_FootballBehaviour& m_Football;
  RandomValue protectDistance{2, 4}, takeThaBallDistance{3, 7};
  double nextPosUpdateTime = 0;  // game time
};

class AI_Football_TakeTheBall : public AI_State {
 public:
  using AI_State::AI_State;
  void Start() override;
  void Update() override;
  void Finish() override { StandStill(); }
};

// Decides anew whenever the ball changes hands. Whoever has it goes to shoot; without it the nearest of a team goes for
// it, one guards the goal, and the others fight.
class AI_FootballBehaviour : public AI_Behaviour {
 public:
  AI_Football_Idle idle{*this};
  AI_Revive revive{*this};
  AI_RandomAction randomAction{*this};
  AI_Football_Attacking attackEnemy{*this};
  AI_Football_AttackTheGoalpost attackGoalpost{*this};
  AI_Football_ProtectGoalpost protectGoalpost{*this};
  AI_Football_TakeTheBall takeTheBall{*this};

  AI_State& Idle() override { return idle; }
  Ref<game::Goalpost> Goalpost() const;  // its own
  void MakeDecision();

 private:
  void OnInitialize() override;
  void UpdateAttackState(bool isOwner) { isOwner ? SetState(&attackGoalpost) : SetState(&attackEnemy); }
  void UpdateDefendState();
  bool IsClosestTeammate(Vector3 worldPosition) const;
  void OnBallOwnerChanged(Ref<PlayerData>, Ref<PlayerData>) { MakeDecision(); }
  void OnBallEvent(BallController* ball, const IFootballEventRecord* record);
};

}  // namespace game
