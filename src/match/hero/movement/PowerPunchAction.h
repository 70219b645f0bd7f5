#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Draws back a fist while the button is held, for one hard punch.
class PowerPunchAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  ActionState IsPowerPunch;  // from drawing back to the end of the punch

  int ExecutionOrder() const override { return 43; }
  void Update() override;
  void Reset() override;

 private:
  bool CanCharge() const;
  void DrawBack();

  bool isPunching = false;  // the fist is on its way
};

}  // namespace game
