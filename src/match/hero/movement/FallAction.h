#pragma once

#include "match/hero/movement/MovementModule.h"

namespace game {

// Throws up its arms while it falls.
class FallAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  double disableUntilTime = 0;  // game time

  int ExecutionOrder() const override { return 80; }
  void Update() override;
  virtual void Fall();
};

}  // namespace game
