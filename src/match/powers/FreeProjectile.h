#pragma once

#include "engine/world/Object.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

// One of a gun's projectiles that isn't in flight; a new one, below the gun, when all are.
template <class Projectile, class Gun>
Projectile& FreeProjectile(Gun& gun, List<Ref<Projectile>>& projectiles, const Ref<Projectile>& prefab) {
  for (const Ref<Projectile>& projectile : projectiles)
    if (!projectile->GetObject()->IsActive()) return *projectile;
  Projectile* projectile = CloneInactive(prefab, &gun);
  projectile->Init(&gun);
  SuperCoolEffect::DefineStates(projectile->GetObject());
  projectiles.Add(projectile);
  return *projectile;
}

}  // namespace game
