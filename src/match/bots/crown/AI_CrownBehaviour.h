#pragma once

#include "match/bots/AI_States.h"

namespace game {

class AI_CrownBehaviour;
class CrownObject;

class AI_Crown_Idle : public AI_State {
 public:
  explicit AI_Crown_Idle(AI_CrownBehaviour& behaviour);
  void Update() override;

 private:
  bool TryAttackWearer();

  AI_CrownBehaviour& m_Crown;
};

// Walks to a crown that nobody wears.
class AI_Crown_MoveTowards : public AI_State {
 public:
  explicit AI_Crown_MoveTowards(AI_Behaviour& behaviour);
  bool TryStart();  // false when there is none
  void Update() override;

 private:
  bool IsCrownAtDestination() const;
  void OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData> previous, CrownObject* crown);
};

// Takes its crown from one safe spot to the next.
class AI_Crown_Keep : public AI_State {
 public:
  explicit AI_Crown_Keep(AI_CrownBehaviour& behaviour);
  bool TryStart();  // false without a crown, or a safe spot
  void Update() override;

 private:
  AI_CrownBehaviour& m_Crown;
};

// Takes the crown and runs with it; while another one has it, it fights.
class AI_CrownBehaviour : public AI_Behaviour {
 public:
  AI_Crown_Idle idle{*this};
  AI_Crown_MoveTowards moveTowards{*this};
  AI_Crown_Keep keep{*this};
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
