#pragma once

#include "engine/physics/Collider.h"
#include "match/hero/ActionState.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Halts in the air and kicks.
class JumpKickAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  Event<Side> OnKick;  // one starts
  ActionState IsKicking;
  Side side = Side::Left;
  double startTime = 0, endTime = 0;  // of the present or last kick, in game time
  Ref<Collider> target;

  int ExecutionOrder() const override { return 30; }
  void Update() override;
  void Reset() override;

 private:
  void KickStart();
  void Kick();
};

}  // namespace game
