#pragma once

#include "match/bots/AI_States.h"

namespace game {

class AI_ChickenBehaviour;
class ChickenObject;

class AI_Chicken_Idle : public AI_State {
 public:
  explicit AI_Chicken_Idle(AI_ChickenBehaviour& behaviour);
  void Update() override;
  bool TryChaseCarrier();  // one who comes near

 private:
  bool TryRaidLeader();
  bool TryDefend();
  bool TrySteal();
  bool IsFoe(Hero& hero) const;  // one that may be attacked
  bool TryAttackAny(const List<Ref<Hero>>& heroes);

  AI_ChickenBehaviour& m_Chicken;
};

// Fetches one chicken and carries it home.
class AI_Chicken_Hunt : public AI_State {
 public:
  explicit AI_Chicken_Hunt(AI_ChickenBehaviour& behaviour);
  bool TryStart(Vector3 position);                         // false without a chicken, or a pen to take it to
  Ref<ChickenObject> FindChicken(Vector3 position) const;  // the nearest that is neither carried nor at home
  void Hunt(Ref<ChickenObject> chicken);

  void Update() override;
  void Finish() override;

 private:
  AI_ChickenBehaviour& m_Chicken;
  Ref<ChickenObject> target;
};

// Brings chickens home and stops those who carry one. A hard bot also raids the others' pen and guards its own.
class AI_ChickenBehaviour : public AI_Behaviour {
 public:
  AI_Chicken_Idle idle{*this};
  AI_Chicken_Hunt hunt{*this};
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
