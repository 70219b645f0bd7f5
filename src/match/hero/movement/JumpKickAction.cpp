/*
 * Throws a kick in the air. A press of the button halts the hero and picks a leg and, if there is
 * one, a target; each step then pushes that leg towards it, or where the hero is steered, until
 * the time is up. The knee can hurt from the first step and is made harmless shortly after the
 * end.
 */
#include "match/hero/movement/JumpKickAction.h"

#include "foundation/math/EasingFunctions.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "models/HeroConfig.h"

namespace game {

void JumpKickAction::Update() {
  double now = Clock::Now();
  // Stamina is asked for last, so that a press that can't start a kick costs none.
  if (input.Hit.JustDown() && !movement.walking->isOnGround && !IsKicking && now > delayUntil &&
      hero.Status->ConsumeStamina(1))
    KickStart();
  if (IsKicking) {
    Kick();
    if (now > endTime) IsKicking.SetValue(false);
  } else if (now - endTime < 1 && now - endTime > 0.15) {
    // Comes only 0.15 s after the end, so the knee still hurts for that long.
    Reset();
  }
}

void JumpKickAction::Reset() {
  Body().LeftKnee.controller->Set(Property::Harmfull, false);
  Body().RightKnee.controller->Set(Property::Harmfull, false);
}

void JumpKickAction::KickStart() {
  BodyParts& body = Body();
  IsKicking.SetValue(true);
  startTime = hero.Status->lastAttackTimestamp = Clock::Now();
  endTime = startTime + Config().kickDuration;
  delayUntil = endTime + 0.6;
  Ref<InteractableObject> aimedAt;
  if (hero.Targeting->FindHitTarget(aimedAt)) {
    Vector3 goal = aimedAt->GetTransform()->Position();
    target = aimedAt->coll;
    side =
        Distance(body.LeftKnee.Position(), goal) < Distance(body.RightKnee.Position(), goal) ? Side::Left : Side::Right;
  } else {
    target = nullptr;
    // With nothing to aim at, the legs take turns.
    side = Other(side);
  }
  body.LegOf(side).knee.controller->BeginSwing();
  for (BodyPart* part : body.All) part->rigid->SetVelocity({});
  OnKick.RaiseGuarded(side);
}

void JumpKickAction::Kick() {
  BodyParts& body = Body();
  auto [_, knee, foot] = body.LegOf(side);
  auto [otherFemur, otherKnee, otherFoot] = body.LegOf(Other(side));
  knee.controller->Set(Property::Harmfull, true);
  Vector3 way = target ? Normalized(target->Bounds().center - knee.Position()) : movement.control->direction;
  // A kick without duration would otherwise divide by zero.
  float progress = startTime == endTime ? 0 : Clamp01(float((Clock::Now() - startTime) / (endTime - startTime)));
  // The push fades as the kick goes on. Size counts from 1 to 1.5, so a hero of scale 2 has a base
  // of 24 * 1.5 = 36.
  Vector3 push = way * ((1 - EasingFunctions::Exponential::Out(progress)) * 24 * std::clamp(body.scale, 1.0f, 1.5f));
  for (BodyPart* part : {&body.Pelvis, &knee, &foot}) part->Push(push);
  knee.ATV1(knee.Up(), way, 10);
  foot.ATV1(foot.Up(), way, 10);
  otherKnee.ATV1(knee.Up(), -way, 10);  // by the axes of the leg that kicks: it swings back as far
  otherFoot.ATV1(foot.Up(), -way, 10);
}

}  // namespace game
