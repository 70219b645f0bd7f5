#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"

namespace game {

class JumpKickAction;

// For a healthy hero who can pay one shot, however soon after the last.
class ArmedEnergyConsumer : public EnergyActivatedPerUsageConsumer {
 public:
  using EnergyActivatedPerUsageConsumer::EnergyActivatedPerUsageConsumer;

  bool CanConsume() const override;
};

// A weapon for both hands. It is drawn while its button is down, aims at the nearest enemy by itself, and is fired by
// Hit.
class AimedPower : public Superpower {
  DESCRIBED(AimedPower, Superpower)

 public:
  static constexpr int AIM_UPDATE_INTERVAL = 20;  // steps

  TrackValueChange<bool> trackIsActive;
  bool IsDrawn() const { return isActive; }
  game::Hero* ShownTarget() const;  // on every peer; null without one

  void OnPhysicsStep() override;

 protected:
  Routine StartUp() override;
  virtual bool CollectsEnergyWhenActive() const = 0;
  virtual float AimRadius() const = 0;
  virtual void HoldOffActions() = 0;  // after each aiming
  virtual void UpdateWeapon() {}      // in each step with a target

  void UpdateDrawing();
  void ShowShot(Event<bool>* shown, bool rightHand);
  void Knock(game::Hero& target, Vector3 from, float impulse, float attackMultiplier);

  SyncVar<bool> isActive{this};
  SyncVar<uint8_t> targetControllerId{this};  // 0: none
  Ref<JumpKickAction> jumpKickAction;         // not every hero has learnt it
  Ref<game::Hero> aimTarget;
  bool useRightHand = false;  // for the last shot

 private:
  void UpdateAiming();
};

}  // namespace game
