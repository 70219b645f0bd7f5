/*
 * Slides the hero along the ground while the power is active, and strikes opponents touched by a
 * trigger that follows the pelvis. Activation enters the ride and switches the trigger on, Steer
 * moves the hero and then the trigger, and deactivation undoes both. The trigger's component sifts
 * the contacts and hands what is left to Hit.
 */
#include "match/powers/shell/GroundShell.h"

#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(GroundShellProperties);
REGISTER(GroundShell);
REGISTER(GroundShellCollider);

namespace {

constexpr double kReentryTime = 1, kHitInterval = 1;  // seconds
constexpr float kReentryPrice = 20;
constexpr float kHitImpulse = 1500;

}  // namespace

Routine GroundShell::StartUp() {
  co_await GroundRide::StartUp();
  Props = Properties<GroundShellProperties>();
  Ref<Object> trigger = GetInChildren<Collider>()->GetObject();
  if (Hero()->IsActive()) {
    shellCollider = trigger->AddComponent<GroundShellCollider>();
    shellCollider->Super = this;
  } else {
    Destroy(trigger);
  }
  OnReady();
}

void GroundShell::MovePhysicsStart() {
  Enter(Props.disableEnergyCollectionWhenActive);
  // Leaving at 10.0 and entering at 10.6 costs 20 energy, entering at 11.0 nothing. The first
  // entry is free, as lastDeactivateTime starts at -INFINITY.
  if (Clock::Now() - lastDeactivateTime < kReentryTime) Hero()->Status->ModifyEnergy(-kReentryPrice);
  shellCollider->GetObject()->SetActive(true);
}

void GroundShell::MovePhysicsStop() {
  moveSpeed = 0;
  Leave();
  lastDeactivateTime = Clock::Now();
  shellCollider->GetObject()->SetActive(false);
}

void GroundShell::Steer() {
  if (IsStickPushed()) MovePhysicsUpdate();
  if (IsOverPit()) FallOff();
  MoveToTarget();
  const BodyParts& body = *Hero()->Body;
  // After MoveToTarget, and at the body's own scale, so that the trigger also fits a resized hero.
  shellCollider->GetTransform()->SetPose(body.Pelvis.Position(), body.Pelvis.trans->Rotation());
  shellCollider->GetTransform()->SetLocalScale(Vector3(body.scale));
}

void GroundShell::MovePhysicsUpdate() {
  if (RayHit ground; ProbeAhead(moveSpeed, ground)) HeadFor(ground.point);
}

void GroundShell::Hit(game::Hero& target) {
  // Aimed at the head but applied to the pelvis: a head above the shell's centre gives the push an
  // upward part.
  Vector3 away = Normalized(target.Body->Head.Position() - shellCollider->GetTransform()->Position());
  target.Body->Pelvis.Impulse(away * kHitImpulse);
  Strike(target, Props.attackMultiplier);
}

void GroundShellCollider::OnTriggerBegin(Collider& other) {
  Ref<BodyPartController> part = BodyPartController::Spawned->Items.Get(other.GetTransform()->Id());
  if (!part || !part->hero || !Super->IsReady) return;
  Hero& target = *part->hero;
  if (target.Character()->TeamID() == Super->Hero()->Character()->TeamID()) return;
  // Several parts of one hero may touch the shell in turn, so the time is kept by hero. After a
  // hit at 5.0 a contact at 5.9 is dropped, and does not prolong the wait; one at 6.0 hits again.
  const double* last = collisionTimestamps.Find(target.Id());
  if (last && Clock::Now() - *last < kHitInterval) return;
  collisionTimestamps.Set(target.Id(), Clock::Now());
  Super->Hit(target);
}

}  // namespace game
