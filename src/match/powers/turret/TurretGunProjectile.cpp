/*
 * Draws a turret's bullet from the muzzle to a fixed point or a moving bone, then plays the hit
 * and switches itself off. Both Fire methods settle the end and pass through Launch; the damage is
 * dealt elsewhere, by the gun.
 */
#include "match/powers/turret/TurretGunProjectile.h"

#include "engine/physics/Physics.h"
#include "match/powers/turret/TurretGunController.h"
#include "match/presentation/visuals/GameplayParticles.h"

namespace game {

REGISTER(TurretGunProjectile);

// Must come before Fire, since Launch reads the speed from the gun.
void TurretGunProjectile::Init(TurretGunController* gun) { manager = gun; }

void TurretGunProjectile::Fire(Vector3 worldPosition, Vector3 directionNormalized) {
  constexpr float kRange = 50;
  RayHit wall;
  bool isStopped = Physics::Ray(worldPosition, directionNormalized, kRange, {"Environment", "Mover"}, &wall);
  // A target left from an earlier shot would otherwise draw this one off its line.
  endPosTarget = nullptr;
  Launch(worldPosition, isStopped ? wall.point : worldPosition + directionNormalized * kRange);
}

void TurretGunProjectile::Fire(Vector3 worldPosition, const Ref<Transform>& target) {
  endPosTarget = target;
  Launch(worldPosition, target->Position());
}

void TurretGunProjectile::Launch(Vector3 from, Vector3 to) {
  startPos = from;
  endPos = to;
  // The arrival is fixed at launch, so a target moving away makes the bullet faster, not later.
  timeline = {Clock::Now(), Clock::Now() + Distance(from, to) / manager->Props.projectileSpeed};
  // Posed before it is shown, so it does not appear at its old place.
  UpdateTransform(0);
  GetObject()->SetActive(true);
  fireSfx.PlayRandom(from);
}

void TurretGunProjectile::UpdateTransform(float t) {
  if (endPosTarget) endPos = endPosTarget->Position();
  GetTransform()->SetPose(Lerp(startPos, endPos, t), Look(endPos - startPos));
  GetTransform()->SetLocalScale(Vector3(scaleOverTime.Evaluate(t)));
}

void TurretGunProjectile::OnLateFrame() {
  bool isThere = Clock::Now() >= timeline.arrival;
  // A flight of no length counts as arrived, which avoids dividing by zero.
  UpdateTransform(isThere ? 1 : float((Clock::Now() - timeline.launch) / (timeline.arrival - timeline.launch)));
  if (isThere) Finish();
}

void TurretGunProjectile::Finish() {
  if (Ref<GameplayParticles> particles = GameplayParticles::Inst()) particles->PlayHit(manager->TeamID(), endPos);
  GetObject()->SetActive(false);
}

}  // namespace game
