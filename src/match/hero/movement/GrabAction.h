#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Reaches for what the hero aims at, and carries it.
class GrabAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  ActionState IsGrabbing;
  Ref<InteractableObject> grabTarget;

  int ExecutionOrder() const override { return 50; }
  void Update() override {}
};

}  // namespace game
