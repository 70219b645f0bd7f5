#pragma once

#include "match/powers/AimedPower.h"

namespace game {

struct BananagunProperties {
  DESCRIBED(BananagunProperties)
  FIELD(collectEnergyWhenActive, bool) = false;
  FIELD(aimRadius, float) = 7;
  FIELD(shootingInterval, float) = 0.2f;
  FIELD(projectileSpeed, float) = 15;
  FIELD(projectileHitImpulseForce, float) = 1000;
  FIELD(attackMultiplier, float) = 1;
};

class BananagunEnergyConsumer : public ArmedEnergyConsumer {
 public:
  using ArmedEnergyConsumer::ArmedEnergyConsumer;
};

// Both arms point at the target, and Hit shoots in place of punching. A shot into a wall is paid for, too.
class Bananagun : public AimedPower {
  DESCRIBED(Bananagun, AimedPower)

 public:
  BananagunProperties Props;
  Event<bool> onShoot;  // on every peer: whether with the right hand

 protected:
  Routine StartUp() override;
  bool CollectsEnergyWhenActive() const override { return Props.collectEnergyWhenActive; }
  float AimRadius() const override { return Props.aimRadius; }
  void HoldOffActions() override;
  void UpdateWeapon() override;

 private:
  void UpdateShooting();
  void UpdateHandsPhysics();
  void ChooseHand(Vector3 aim);
  void OnBulletHit(Ref<game::Hero> targetHero);
  void Shoot(bool rightHand) { ShowShot(&onShoot, rightHand); }

  double nextShootTime = 0;  // game time
  ClientRpc<bool> RpcShoot{this, "RpcShoot", &Bananagun::Shoot, net::Unreliable};
};

}  // namespace game
