/*
 * Runs a weapon that is held drawn by a button, finds its own target and tells the peers about
 * both. Each physics step first settles whether it is drawn, then renews the target at intervals,
 * and calls the derived class's UpdateWeapon only for a healthy hero with a target. The target is
 * shared as a controller id, from which ShownTarget finds the hero again.
 */
#include "match/powers/AimedPower.h"

#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/powers/PowerTools.h"

namespace game {

REGISTER(AimedPower);

// Energy that just equals the price isn't enough.
bool ArmedEnergyConsumer::CanConsume() const { return EnergyConsumer::CanConsume() && Energy() > Price(); }

Routine AimedPower::StartUp() {
  co_await Superpower::StartUp();
  jumpKickAction = Hero()->Movement->GetAction<JumpKickAction>();
}

void AimedPower::OnPhysicsStep() {
  if (!IsReady) return;
  if (Hero()->IsActive()) {
    UpdateDrawing();
    if (isActive && Clock::Steps() % AIM_UPDATE_INTERVAL == 0) UpdateAiming();
    if (isActive && aimTarget && PowerTools::IsHealthy(*Hero())) UpdateWeapon();
  }
  // Outside the check for an active hero, so that a change is noticed while he is inactive too.
  trackIsActive.Check(isActive);
}

void AimedPower::UpdateDrawing() {
  game::Hero& hero = *Hero();
  if (hero.Input->Super.State && EnergyConsumer->CanConsume()) {
    hero.Status->collectEnergy = CollectsEnergyWhenActive();
    if (isActive) return;
    isActive = true;
    UpdateAiming();  // the last target may be far away by now
  } else if (isActive && PowerTools::IsHealthy(hero)) {
    // An unhealthy hero doesn't get here: his weapon stays drawn, without a target, until he has
    // recovered.
    isActive = false;
    hero.Status->collectEnergy = true;
  }
}

void AimedPower::UpdateAiming() {
  bool isHealthy = PowerTools::IsHealthy(*Hero());
  aimTarget = isHealthy ? PowerTools::NearestEnemy(*Hero(), AimRadius()) : nullptr;
  targetControllerId = aimTarget ? aimTarget->Character()->ControllerID() : uint8_t(0);
  if (isHealthy) HoldOffActions();
}

// `true` includes the ignored records, so a clone can be shown as a target as well.
Hero* AimedPower::ShownTarget() const { return HeroOf(PlayerData::FindByController(targetControllerId, true)); }

void AimedPower::ShowShot(Event<bool>* shown, bool rightHand) {
  auto show = [=, this] {
    // Asked again after the delay: a shot that still has no target by then isn't shown.
    if (IsReady && targetControllerId != 0) shown->RaiseGuarded(rightHand);
  };
  if (targetControllerId != 0) return show();
  TaskMaster::AddDelayed({this, show}, 0.1);  // a shot from the hip overtakes the news of its target
}

void AimedPower::Knock(game::Hero& target, Vector3 from, float impulse, float attackMultiplier) {
  target.Body->Head.Impulse(Normalized(target.Body->Head.Position() - from) * impulse);
  target.Movement->ragdoll->appliedForce = 0;
  Ref<PlayerData> record = Hero()->Character()->Data();
  // Without a record the hit still counts, but with 0 damage.
  float damage = record ? record->AttackValue * attackMultiplier : 0;
  target.Status->AddDamage(DamageInfo::Create(Hero(), DamageType::Projectile, DamageFlags::None, damage));
}

}  // namespace game
