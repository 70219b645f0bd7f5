#pragma once

#include "match/powers/planted/PlantingPower.h"
#include "models/MinMax.h"

namespace game {

class TurretGunController;

struct TurretGunProperties {
  DESCRIBED(TurretGunProperties)
  FIELD(maxTurretCount, float) = 1;
  FIELD(maxLifetime, float) = 15;  // seconds of shooting
  FIELD(fireRate, float) = 0.5f;   // seconds between shots
  FIELD(projectileSpeed, float) = 15;
  FIELD(projectileHitImpulseForce, float) = 1000;
  FIELD(damageValue, float) = 1;  // of its owner's attack
  FIELD(aimSpeedInAnglesPerSecond, float) = 180;
  FIELD(maxRadius, float) = 4.5f;
  FIELD(pitchAngleRange, MinMaxFloat) = {-30, 30};
  FIELD(respectAimIgnoredCharacters, bool) = true;
};

// Plants a gun that shoots by itself.
class TurretGun : public PlantingPower {
  DESCRIBED(TurretGun, PlantingPower)

 public:
  TurretGunProperties Props;

 protected:
  Routine StartUp() override;
  bool TrySpawn() override;
  bool HasOneLeft() const override;

 private:
  FIELD(controllerPrefab, Ref<TurretGunController>);
};

}  // namespace game
