#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Lunges forward from a jump.
class DoubleJumpAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  ActionState doubleJump;

  int ExecutionOrder() const override { return 73; }
  void Update() override;
  virtual void DoubleJump();  // each step of the lunge
};

}  // namespace game
