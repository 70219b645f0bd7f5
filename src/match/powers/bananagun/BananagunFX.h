#pragma once

#include "engine/motion/Tween.h"
#include "match/powers/AimedPowerFX.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class Bananagun;
class BananagunProjectile;

// The two pistols, and the bananas that fly from them.
class BananagunFX : public AimedPowerFX {
  DESCRIBED(BananagunFX, AimedPowerFX)

 public:
  FIELD(leftBanana, Ref<SkinElement>);  // each has its banana as its first child
  FIELD(rightBanana, Ref<SkinElement>);
  Ref<Bananagun> Super;

 protected:
  void SetUp() override;
  void OnActiveChanged(bool isActive) override;

 private:
  struct PistolTweens {
    Tween shoot, bullet, activate;
  };

  PistolTweens SetUpPistol(SkinElement& pistol);
  void OnShoot(bool useRightHand);

  FIELD(projectilePrefab, Ref<BananagunProjectile>);
  FIELD(shootSfx, SoundIdentityReferenceArray);
  FIELD(trickSfx, SoundIdentityReferenceArray);
  FIELD(reloadSfx, SoundIdentityReference);
  FIELD(leftProjectileLocalOffset, Vector3);  // the muzzle, from the hand's bone
  FIELD(rightProjectileLocalOffset, Vector3);

  List<Ref<BananagunProjectile>> projectiles;
  PistolTweens leftTweens, rightTweens;
};

}  // namespace game
