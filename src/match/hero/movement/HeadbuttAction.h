#pragma once

#include "foundation/core/StackedFloatDictionary.h"
#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Dives, or strikes with the head.
class HeadbuttAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  StackedFloatDictionary HeadbuttIntervalMultiplier;
  ActionState dive;

  int ExecutionOrder() const override { return 60; }
  void Update() override {}
};

}  // namespace game
