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
  if (since > 0.8) return;
  if (since > 0.1) LowerFists();
  if (since < 0.2) TurnBody();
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
    PunchStart(2.5f, -2.66f, Other(side));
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
  float strength = (target ? 10.14f : 8.775f) * std::clamp(body.scale, 1.0f, 2.0f);
  shoulder.Push(way * (strength * counterForceMultiplier));
  arm.Push(way * strength);
  hand.Push(way * strength);
  shoulder.ATV1(shoulder.Up(), way, 5);
  arm.ATV1(arm.Up(), way, 5);
}

// The shoulder that strikes goes ahead.
void PunchAction::TurnBody() {
  BodyParts& body = Body();
  Vector3 facing = movement.control->direction;
  if (target) {
    Vector3 way = target->GetTransform()->Position() - body.Breast.Position();
    facing = Normalized(Vector3(way.x, 0, way.z));
  }
  if (IsPunching) facing = Euler(0, side == Side::Left ? 70 : -70, 0) * facing;
  for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis}) part->ATV1(part->Forward(), facing * 3, 6);
}

void PunchAction::RaiseGuard(Side hand) {
  auto [shoulder, arm, _] = Body().ArmOf(hand);
  Vector3 ahead = Body().Middle.Forward() + Vector3(0, 0.5f, 0);
  shoulder.ATV1(shoulder.Up(), -ahead, 7);
  arm.ATV1(arm.Up(), ahead, 7);
}

}  // namespace game
