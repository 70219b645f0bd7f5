#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Dives, or strikes with the head.
class HeadbuttAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  ActionState dive;

  int ExecutionOrder() const override { return 60; }
  void Update() override {}
};

}  // namespace game
