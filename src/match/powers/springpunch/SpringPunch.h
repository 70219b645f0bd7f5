#pragma once

#include "match/powers/AimedPower.h"

namespace game {

struct SpringpunchProperties {
  DESCRIBED(SpringpunchProperties)
  FIELD(collectEnergyWhenActive, bool) = false;
  FIELD(aimRadius, float) = 5;
  FIELD(gloveSpeed, float) = 15;
  FIELD(punchImpulseForce, float) = 1000;
  FIELD(attackMultiplier, float) = 2;
};

class SpringpunchEnergyConsumer : public ArmedEnergyConsumer {
 public:
  using ArmedEnergyConsumer::ArmedEnergyConsumer;
};

// Each punch also sends a glove at the target. Where something is in the way it stays a punch, and is free.
class SpringPunch : public AimedPower {
  DESCRIBED(SpringPunch, AimedPower)

 public:
  SpringpunchProperties Props;
  Event<bool> onPunch;  // on every peer: whether with the right hand

 protected:
  Routine StartUp() override;
  bool CollectsEnergyWhenActive() const override { return Props.collectEnergyWhenActive; }
  float AimRadius() const override { return Props.aimRadius; }
  void HoldOffActions() override;

 private:
  void OnPunch(bool isPunching);
  void OnPunchHit(Ref<game::Hero> targetHero);
  void Punch(bool rightHand) { ShowShot(&onPunch, rightHand); }

  ClientRpc<bool> RpcPunch{this, "RpcPunch", &SpringPunch::Punch, net::Unreliable};
};

}  // namespace game
