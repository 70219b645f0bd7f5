#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Jumps, and steers the body in the air.
class JumpAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  ActionState jump;

  int ExecutionOrder() const override { return 70; }
  void Update() override;
  virtual void Jump();  // each step in the air
  void PoseInAir();     // all but the middle
};

}  // namespace game
