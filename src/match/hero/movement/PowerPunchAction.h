#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Draws back a fist for one hard punch.
class PowerPunchAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  ActionState IsPowerPunch;

  int ExecutionOrder() const override { return 43; }
  void Update() override {}
};

}  // namespace game
