#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Kicks in the air.
class JumpKickAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  ActionState IsKicking;

  int ExecutionOrder() const override { return 30; }
  void Update() override {}
};

}  // namespace game
