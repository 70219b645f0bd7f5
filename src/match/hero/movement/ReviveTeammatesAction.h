#pragma once

#include "match/hero/movement/MovementModule.h"

namespace game {

// Brings round those of its team who lie near.
class ReviveTeammatesAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  int ExecutionOrder() const override { return 253; }
  void Update() override {}
};

}  // namespace game
