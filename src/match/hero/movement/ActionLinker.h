/*
 * Declares a module that does its work in callbacks from other actions rather than in Update.
 */
#pragma once

#include "engine/base/Event.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

class DashAction;
class JumpKickAction;
class ThrowAction;

// Some actions hold others off.
class ActionLinker : public MovementModule {
 public:
  using MovementModule::MovementModule;

  int ExecutionOrder() const override { return 150; }
  void Update() override {}
  void OnModulesChanged() override;
  void Destroy() override;

 private:
  void OnKicking(bool starts);
  void OnThrowing(bool starts);
  void OnDashing(bool starts);

  // Each is null if the movement has no such action, and after Destroy; while set, it carries this
  // object's handler.
  Ref<JumpKickAction> kicking;
  Ref<ThrowAction> throwing;
  Ref<DashAction> dashing;
};

}  // namespace game
