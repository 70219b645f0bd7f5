/*
 * Flies a banana from muzzle to target over a time fixed at the shot, then plays its impact and
 * switches itself off. Init must come before Shoot, which reads the speed through superFX. Each
 * late frame turns elapsed time into a share of the flight and places the banana by it.
 */
#include "match/powers/bananagun/BananagunProjectile.h"

#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/powers/PowerTools.h"
#include "match/powers/bananagun/Bananagun.h"
#include "match/powers/bananagun/BananagunFX.h"
#include "match/presentation/visuals/GameplayParticles.h"

namespace game {

REGISTER(BananagunProjectile);

void BananagunProjectile::Init(BananagunFX* fx) {
  superFX = fx;
  // Kept because UpdateTransform sets the scale anew each frame; multiplying the current one would
  // compound.
  initialScale = GetTransform()->LocalScale();
}

void BananagunProjectile::Shoot(Vector3 startPosition, const Ref<Transform>& target) {
  RayHit obstacle;
  bool isBlocked = PowerTools::IsBlocked(startPosition, target->Position(), &obstacle);
  startPos = startPosition;
  endPos = isBlocked ? obstacle.point : target->Position();
  endPosTarget = isBlocked ? nullptr : target;
  shotTime = Clock::Now();
  flightDuration = Distance(startPos, endPos) / superFX->Super->Props.projectileSpeed;
  // Placed before it is switched on, so it does not appear where its last flight ended.
  UpdateTransform(0);
  GetObject()->SetActive(true);
}

void BananagunProjectile::UpdateTransform(float t) {
  // The end follows a moving head while the duration stays, so the banana speeds up or slows down
  // to arrive on time.
  if (endPosTarget) endPos = endPosTarget->Position();
  GetTransform()->SetPose(Lerp(startPos, endPos, t), Look(endPos - startPos));
  GetTransform()->SetLocalScale(initialScale * scaleOverTime.Evaluate(t));
}

void BananagunProjectile::OnLateFrame() {
  float elapsed = float(Clock::Now() - shotTime);
  UpdateTransform(InverseLerp(0, flightDuration, elapsed));
  if (elapsed > flightDuration + AimedPowerFX::HitStop()) Finish();
}

void BananagunProjectile::Finish() {
  // The shooter may be gone by now; then there is no hit effect.
  if (Ref<Hero> shooter = superFX->Super->Hero(); shooter && GameplayParticles::HasInstanceCheck())
    GameplayParticles::Inst()->PlayHit(shooter->Character()->TeamID(), GetTransform()->Position());
  GetObject()->SetActive(false);
  if (Random::Int(0, 100) < 30) ricochetSfx.PlayRandom(endPos);
}

}  // namespace game
