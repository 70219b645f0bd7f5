#pragma once

#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// What the hero is about, and how firmly its body holds its pose.
class RagdollState : public MovementModule {
 public:
  using MovementModule::MovementModule;

  HeroState State() const { return m_state; }
  void SetState(HeroState state);
  double stateChangeTimestamp = 0;              // game time
  HeroState prevFrameState = HeroState::Stand;  // differs in the step of a change only
  float appliedForce = 0;                       // 0 limp, 1 firm

  void Update() override;

 private:
  HeroState m_state = HeroState::Stand;
};

}  // namespace game
