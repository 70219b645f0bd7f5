/*
 * Turns contacts of a hero's body parts into grabs and blows, and blows received into impulses and
 * damage. A new touch goes to CheckGrab and CheckStrike; a lasting one can still strike once per
 * swing, if it is on the target that the aim driver means. The striking part calls ReceiveDamage
 * on the struck one, which checks teams, pushes the body, passes the damage to the hero's status
 * and flings a victim whom it knocks out. BodyParts::Setup has to set the hero, group and flags
 * before the first frame, as the listener is added there.
 */
#include "match/hero/BodyPartController.h"

#include "engine/world/Object.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/CollisionEnterListener.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PowerPunchAction.h"
#include "match/players/DamageInfo.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "models/HeroConfig.h"

namespace game {

REGISTER(BodyPartController);

namespace {

// Counted for each striking part by itself, so two hands may hit in quick succession.
constexpr double kStrikeInterval = 0.25;  // seconds

struct KnockBack {
  float horizontal, upward;  // impulses
  float damage = 1;          // multiplies the aggressor's

  // The upward part ignores the height of the direction: a punch along (0.6, 0, 0.8) gives (90,
  // 75, 120).
  Vector3 Along(Vector3 away) const { return {away.x * horizontal, upward, away.z * horizontal}; }
};
KnockBack KnockBackOf(const DamageInfo& damage) {
  switch (damage.damageType) {
    case DamageType::LeftPunch:
    case DamageType::RightPunch:
      // A power punch doubles the damage, not the impulse.
      return {150, 75, IsFlagSet(damage.damageFlags, DamageFlags::PowerPunch) ? 2.0f : 1.0f};
    case DamageType::ThrownObject:
      return {190, 95, 2};
    default:
      return {200, 100, 1.3f};  // head and knees
  }
}
// The struck part and the breast take all of it. These shares bend the victim backwards.
constexpr float kHeadShare = 1.3f, kPelvisShare = -0.5f;
constexpr KnockBack kFling{150, 120};  // on top, for all of a victim whom the blow knocks out

}  // namespace

void BodyPartController::Initialize() {
  DamagableObject::Initialize();
  Spawned->Add(this);
}

void BodyPartController::OnFirstFrame() {
  if (!hero) hero = rootTrans->Get<Hero>();
  // Grabbing hangs on this listener as well, so a hand needs takeDamage even if it is only to
  // grab.
  if (takeDamage) CollisionEnterListener::AddListener(GetObject(), {this, &BodyPartController::OnTouched});
}

void BodyPartController::OnDestroying() {
  DamagableObject::OnDestroying();
  Spawned->Remove(this);
}

bool BodyPartController::GroundCheckRaycast() {
  // Clears the last hit but keeps its point, which stays readable after a miss.
  groundRaycast = {.point = groundRaycast.point};
  return Physics::Ray(trans->Position(), -Vector3::Up(), groundCheckDistance * hero->Body->scale,
                      Constants::Layers->WALKABLE_SHIFTED, &groundRaycast);
}

void BodyPartController::OnHeroMovementModulesChanged() {
  powerPunch = hero ? hero->Movement->GetAction<PowerPunchAction>() : nullptr;
}

// ---- What it does to others

void BodyPartController::OnTouched(const Contact& contact) {
  if (!hero) return;
  CheckGrab(contact);
  CheckStrike(contact);
}

void BodyPartController::CheckGrab(const Contact& contact) {
  if (!grabCheck || !hero->Movement->grabbing->IsGrabbing) return;
  if (contact.otherObject->Root() == rootTrans) return;
  const BodyParts& body = *hero->Body;
  bool isLeft = organ == BodyOrgan::LeftHand;
  // A hand that already holds something takes nothing more, and parts other than hands stop here.
  if (isLeft ? body.hasLeftGrabJoint : organ != BodyOrgan::RightHand || body.hasRightGrabJoint) return;

  Ref<InteractableObject> touched = InteractableObject::Spawned->Items.Get(contact.otherObject->Id());
  // A registered object has to be the chosen grab target. One that is not registered passes this
  // test.
  if (touched && (!touched->IsActiveAndEnabled() || touched->Has(Property::CantGrab) ||
                  touched != hero->Movement->grabbing->grabTarget))
    return;
  Ref<InteractableObject> aimedAt = hero->Targeting ? hero->Targeting->Target() : nullptr;
  // While something is aimed at, only objects of its group can be gripped, which rules out the
  // unregistered ones.
  if (aimedAt && (!touched || touched->groupId != aimedAt->groupId)) return;
  hero->Body->AttachJoint(isLeft ? HandSide::Left : HandSide::Right, GetObject(), contact.otherBody, touched.Get());
}

void BodyPartController::CheckStrike(const Contact& contact) {
  if (!takeDamage || !Has(Property::Harmfull) || Clock::Now() - lastDamageTimestamp < kStrikeInterval) return;
  Ref<DamagableObject> target = DamagableObject::Spawned->Items.Get(contact.otherObject->Id());
  // Parts of one hero share a groupId, so he cannot strike himself.
  if (!target || target->groupId == groupId) return;

  // Stands for the head; knees and hands replace it below.
  DamageType type = DamageType::Headbutt;
  DamageFlags flags = DamageFlags::None;
  if (organ == BodyOrgan::LeftKnee) type = DamageType::LeftKick;
  if (organ == BodyOrgan::RightKnee) type = DamageType::RightKick;
  if (organ == BodyOrgan::LeftHand || organ == BodyOrgan::RightHand) {
    type = organ == BodyOrgan::LeftHand ? DamageType::LeftPunch : DamageType::RightPunch;
    if (powerPunch && powerPunch->IsPowerPunch) flags = DamageFlags::PowerPunch;
  }
  // Set before the target decides, so a blow that it turns away also uses up the interval and the
  // swing.
  lastDamageTimestamp = Clock::Now();
  hasStruck = true;
  // The value 0 is a placeholder: ReceiveDamage puts in the aggressor's AttackValue.
  target->ReceiveDamage(DamageInfo::Create(hero, type, flags, 0, this, contact.normal));
}

// Whoever stands close is touched before the blow begins. He alone is meant: nobody beside him takes it.
void BodyPartController::OnContactStay(const Contact& contact) {
  if (hasStruck || !Has(Property::Harmfull) || !contact.otherBody) return;
  // The two bodies have to move at more than 0.25 relative to each other; resting against someone
  // is no blow.
  if (LengthSquared(rigid->Velocity() - contact.otherBody->Velocity()) <= damageMinimumVelocitySquared) return;
  Ref<InteractableObject> touched = InteractableObject::Spawned->Items.Get(contact.otherObject->Id()), meant;
  // When FindHitTarget returns true it has set the meant target, so reading its group is valid.
  // Its order in the condition matters.
  if (touched && hero->Targeting->FindHitTarget(meant) && touched->groupId == meant->groupId) CheckStrike(contact);
}

// ---- What others do to it

namespace {

// Whoever has left the match is nobody's aggressor any more.
Ref<PlayerData> AggressorOf(const DamageInfo& damage) {
  return damage.aggressor ? damage.aggressor->Character()->Data() : nullptr;
}

bool MayHurt(const DamageInfo& damage, Hero& victim) {
  if (damage.damageType == DamageType::ThrownObject && victim.Movement->headbutting->dive) return false;
  Ref<PlayerData> aggressor = AggressorOf(damage);
  // Damage without a known aggressor hurts regardless of team.
  if (!aggressor) return true;
  uint8_t team = victim.Character()->TeamID();
  // Team 0 has no teammates, so anyone may hurt its members.
  return team == 0 || team != aggressor->TeamID() || victim.Status->CanTeammatesHurt();
}

void Push(const BodyPartController& part, Vector3 force) {
  const BodyParts& body = *part.hero->Body;
  // The struck part may be one of the three below and then takes both: a struck head gets 1 + 1.3
  // = 2.3 times the force.
  part.rigid->Add(force, ForceMode::Impulse);
  body.Head.rigid->Add(force * kHeadShare, ForceMode::Impulse);
  body.Breast.rigid->Add(force, ForceMode::Impulse);
  body.Pelvis.rigid->Add(force * kPelvisShare, ForceMode::Impulse);
  part.hero->Movement->ragdoll->appliedForce = 0.1f;
}

// With the aggressor's luck. Returns whether it has knocked the victim out.
bool Hurt(DamageInfo damage, float multiplier, Hero& victim) {
  if (AggressorOf(damage)) {
    const Shared<HeroConfig> config = damage.aggressor->Character()->Config();
    if (config && config->critChance.Trigger()) {
      damage.value *= config->critDamageMultiplier;
      damage.damageFlags = damage.damageFlags | DamageFlags::Critical;
    }
  }
  // Comes on top of a critical hit: a value of 10 with a critical multiplier of 2 and a power
  // punch ends at 40.
  damage.value *= multiplier;
  auto isUnconscious = [&] { return victim.Movement->ragdoll->State() == HeroState::Unconscious; };
  bool wasUnconscious = isUnconscious();
  victim.Status->AddDamage(damage);
  // Only the change counts, so a victim who was already unconscious is not flung again. This
  // relies on AddDamage updating the state before it returns.
  return !wasUnconscious && isUnconscious();
}

void Fling(const BodyPartController& part, Vector3 force) {
  const BodyParts& body = *part.hero->Body;
  for (const Ref<RigidBody>& rigid : {part.rigid, body.Head.rigid, body.Breast.rigid, body.Pelvis.rigid})
    rigid->Add(force, ForceMode::Impulse);
  part.hero->Movement->ragdoll->appliedForce = 0;
}

}  // namespace

void BodyPartController::ReceiveDamage(DamageInfo damage) {
  if (!hero || !hero->IsActive() || !rigid || !MayHurt(damage, *hero)) return;
  damage.SetVictim(this);
  if (Ref<PlayerData> aggressor = AggressorOf(damage)) damage.value = aggressor->AttackValue;
  // Compares by enum order, so the types of blow have to stay between Headbutt and ThrownObject.
  bool isBlow = damage.damageType >= DamageType::Headbutt && damage.damageType <= DamageType::ThrownObject;
  Ref<InteractableObject> striker = damage.aggressorInteractable;
  // Other damage, or a blow without a physical striker, goes straight to the status, with no push,
  // critical roll or multiplier.
  if (!isBlow || !striker || !striker->coll || !striker->rigid) return hero->Status->AddDamage(damage);

  const KnockBack knock = KnockBackOf(damage);
  const Vector3 away = Normalized(coll->Bounds().center - striker->coll->Bounds().center);
  Push(*this, knock.Along(away));
  // A touch this slow has pushed the victim by now but does no damage.
  if (LengthSquared(rigid->Velocity() - striker->rigid->Velocity()) <= damageMinimumVelocitySquared) return;
  if (Hurt(damage, knock.damage, *hero)) Fling(*this, kFling.Along(away));
}

}  // namespace game
