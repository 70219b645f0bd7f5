#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Throws what both hands hold.
class ThrowAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  ActionState IsThrowing;

  int ExecutionOrder() const override { return 20; }
  void Update() override {}
};

}  // namespace game
