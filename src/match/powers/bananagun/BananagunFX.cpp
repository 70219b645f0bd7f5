/*
 * Shows the pistols in the hero's hands and the bananas they fire. SetUp puts both pistols on,
 * prepares their tweens and listens to onShoot of the Bananagun. From then on, activation and
 * shots only restart those tweens, play sounds and launch projectiles. Nothing here deals damage.
 */
#include "match/powers/bananagun/BananagunFX.h"

#include "engine/world/Object.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/SkinElement.h"
#include "match/powers/FreeProjectile.h"
#include "match/powers/PowerTools.h"
#include "match/powers/bananagun/Bananagun.h"
#include "match/powers/bananagun/BananagunProjectile.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

REGISTER(BananagunFX);

void BananagunFX::SetUp() {
  Super = Get<Bananagun>();
  leftTweens = SetUpPistol(*leftBanana);
  rightTweens = SetUpPistol(*rightBanana);
  Super->onShoot.Add(this, &BananagunFX::OnShoot);
}

BananagunFX::PistolTweens BananagunFX::SetUpPistol(SkinElement& pistol) {
  Wear(pistol);
  Transform* whole = pistol.GetTransform();
  // The order must match the fields of PistolTweens: shoot, bullet, activate. The last is a full
  // turn, so the pistol ends as it began.
  return {Tweens::Punch(whole, PosePart::Scale, {0, 0.5f, 1}, 0.15f, 1, 1),
          Tweens::Punch(whole->Child(0), PosePart::Scale, Vector3(-1), 0.6f, 1, 1).Ease(Ease::OutExpo),
          Tweens::LocalRotate(whole, {-360, 0, 0}, 0.5f, RotateMode::AddLocally).Ease(Ease::InOutSine)};
}

void BananagunFX::OnActiveChanged(bool isActive) {
  for (const Ref<SkinElement>& pistol : {leftBanana, rightBanana}) pistol->GetObject()->SetActive(isActive);
  if (!isActive) return;
  leftTweens.activate.Restart();
  rightTweens.activate.Restart();
  // Only the player who controls the hero hears the draw and, 0.2 seconds later, the reload, both
  // at the place where the breast was on activation.
  if (!PowerTools::IsLocal(*Super->Hero())) return;
  Vector3 place = Super->Hero()->BreastPosition();
  trickSfx.PlayRandom(place);
  TaskMaster::AddDelayed({this, [=, this] { reloadSfx.Play(place); }}, 0.2);
}

void BananagunFX::OnShoot(bool useRightHand) {
  Hero* target = Super->ShownTarget();
  if (!target) return;
  const HeroRig& rig = *Super->Hero()->Syncher()->RenderRig;
  // Uses the drawn rig, so the banana leaves the hand that is seen.
  Vector3 muzzle = useRightHand ? rig.rightHand->ToWorld(rightProjectileLocalOffset)
                                : rig.leftHand->ToWorld(leftProjectileLocalOffset);
  FreeProjectile(*this, projectiles, projectilePrefab).Shoot(muzzle, target->Syncher()->RenderRig->head);
  const PistolTweens& tweens = useRightHand ? rightTweens : leftTweens;
  tweens.shoot.Restart();
  tweens.bullet.Restart();
  shootSfx.PlayRandom(muzzle);
}

}  // namespace game
