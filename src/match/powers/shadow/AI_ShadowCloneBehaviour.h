#pragma once

#include "match/bots/AI_States.h"

namespace game {

// Attacks one enemy after the other, and carries nobody off.
class AI_ShadowCloneBehaviour : public AI_Behaviour {
 public:
  class AI_Shadow_Idle : public AI_State {
   public:
    explicit AI_Shadow_Idle(AI_ShadowCloneBehaviour& behaviour) : AI_State(behaviour), m_Shadow(behaviour) {}
    void Update() override { m_Shadow.attacking.TryStart(false); }

   private:
    AI_ShadowCloneBehaviour& m_Shadow;
  };

  AI_Shadow_Idle idle{*this};
  AI_Attacking attacking{*this};

  AI_State& Idle() override { return idle; }

 private:
  void OnInitialize() override;
};

}  // namespace game
