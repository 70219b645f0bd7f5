#include "match/hero/movement/PunchAction.h"

#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "models/HeroConfig.h"

namespace game {

namespace {

// Pushes and holds as in WalkAction. How long a punch lasts and how soon the next one comes is the hero's `config`; how
// hard it hits is `KnockBackOf`.

// After a punch, in seconds from its end
constexpr double kFistTime = 0.1;   // the fist still hits
constexpr double kTurnTime = 0.2;   // the trunk faces the target
constexpr double kGuardTime = 0.8;  // the fists stay up

// The strike. Arm and hand weigh 10 kg, the shoulder 4: pushed back by so much more, it keeps the hero where he is.
constexpr float kFistGrowth = 2.5f, kShoulderShare = -2.66f;
constexpr float kAimedPush = 10.14f, kBlindPush = 8.775f;
constexpr float kMostScale = 2;  // of the hero: larger ones hit no harder
constexpr float kArmHold = 5;

// The pose
constexpr float kShoulderTurn = 70;  // degrees
constexpr float kTrunkTurn = 3, kTrunkHold = 6;
constexpr float kGuardHold = 7, kGuardLift = 0.5f;

}  // namespace

PunchAction::PunchAction(Hero& hero) : RagdollBreakableAction(hero) {
  if (!hero.IsActive()) return;
  idleRadius = Body().LeftHand.sphereColl->radius;
  hero.Status->OnHealthStateChanged.Add(this, [this](HealthState state) {
    if (state != HealthState::Healthy) Reset();
  });
}

void PunchAction::Update() {
  if (IsDelayed()) return Reset();
  double now = Clock::Now();
  if (IsPunching) {
    Strike();
    if (now > endTime) IsPunching.SetValue(false);
  }
  if (input.Hit.JustDown()) pressTime = now;
  if (now >= nextPunchTime && now - pressTime < kPressMemory) {
    pressTime = kNever;
    if (hero.Status->ConsumeStamina(1)) StrikeOut();
  }

  double since = now - endTime;  // negative while it lasts
  if (since > kGuardTime) return;
  if (since > kFistTime) LowerFists();
  if (since < kTurnTime) TurnBody();
  if (movement.grabbing->IsGrabbing) return;
  for (Side hand : {Side::Left, Side::Right})
    if (!IsPunchingWith(hand)) RaiseGuard(hand);
}

void PunchAction::Reset() {
  IsPunching.SetValue(false);
  pressTime = kNever;
  LowerFists();
}

void PunchAction::LowerFists() {
  Body().LeftHand.SetStriking(false, idleRadius);
  Body().RightHand.SetStriking(false, idleRadius);
}

void PunchAction::StrikeOut() {
  HeadbuttAction& headbutt = *movement.headbutting;
  if (!Body().HoldsSomething())
    PunchStart(kFistGrowth, kShoulderShare, Other(side));
  else if (headbutt.delayUntil < Clock::Now())
    headbutt.HeadbuttStart();
}

void PunchAction::PunchStart(float colliderRadius, float counterForce, Side punchSide) {
  double now = Clock::Now();
  hero.Status->lastAttackTimestamp = now;
  endTime = now + Config().punchDuration;
  nextPunchTime = endTime + Config().punchInterval * PunchIntervalMultiplier.Value();
  Ref<InteractableObject> aimedAt;
  target = hero.Targeting->FindHitTarget(aimedAt) ? aimedAt->coll : nullptr;
  counterForceMultiplier = counterForce;
  side = punchSide;
  BodyPartExtended& hand = Body().ArmOf(side).hand;
  hand.sphereColl->radius = idleRadius * colliderRadius;
  hand.controller->BeginSwing();
  WalkAction& walking = *movement.walking;
  (side == Side::Left ? walking.leftHandDelayUntil : walking.rightHandDelayUntil) = endTime;
  IsPunching.SetValue(true);
}

void PunchAction::Strike() {
  BodyParts& body = Body();
  auto [shoulder, arm, hand] = body.ArmOf(side);
  hand.controller->Set(Property::Harmfull, true);
  Vector3 goal = target ? target->Bounds().center : shoulder.Position() + body.Breast.Forward();
  Vector3 way = Normalized(goal - hand.Position());
  float strength = (target ? kAimedPush : kBlindPush) * std::clamp(body.scale, 1.0f, kMostScale);
  shoulder.Push(way * (strength * counterForceMultiplier));
  arm.Push(way * strength);
  hand.Push(way * strength);
  shoulder.ATV1(shoulder.Up(), way, kArmHold);
  arm.ATV1(arm.Up(), way, kArmHold);
}

// The shoulder that strikes goes ahead.
void PunchAction::TurnBody() {
  BodyParts& body = Body();
  Vector3 facing = movement.control->direction;
  if (target) {
    Vector3 way = target->GetTransform()->Position() - body.Breast.Position();
    facing = Normalized(Vector3(way.x, 0, way.z));
  }
  if (IsPunching) facing = Euler(0, side == Side::Left ? kShoulderTurn : -kShoulderTurn, 0) * facing;
  for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis})
    part->ATV1(part->Forward(), facing * kTrunkTurn, kTrunkHold);
}

void PunchAction::RaiseGuard(Side hand) {
  auto [shoulder, arm, _] = Body().ArmOf(hand);
  Vector3 ahead = Body().Middle.Forward() + Vector3(0, kGuardLift, 0);
  shoulder.ATV1(shoulder.Up(), -ahead, kGuardHold);
  arm.ATV1(arm.Up(), ahead, kGuardHold);
}

}  // namespace game
