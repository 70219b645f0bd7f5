/*
 * Loads the turret's properties before reporting ready, and gives the shared planting code the
 * prefab and the limit on standing turrets.
 */
#include "match/powers/turret/TurretGun.h"

#include "match/powers/turret/TurretGunController.h"

namespace game {

REGISTER(TurretGunProperties);
REGISTER(TurretGun);

Routine TurretGun::StartUp() {
  co_await PlantingPower::StartUp();
  Props = Properties<TurretGunProperties>();
  OnReady();
}

bool TurretGun::HasOneLeft() const { return StandFewerThan<TurretGunController>(Props.maxTurretCount); }

bool TurretGun::TrySpawn() { return TryPlant(controllerPrefab); }

}  // namespace game
