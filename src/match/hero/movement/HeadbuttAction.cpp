#include "match/hero/movement/HeadbuttAction.h"

#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "models/HeroConfig.h"

namespace game {

HeadbuttAction::HeadbuttAction(Hero& hero) : RagdollAction(hero) {
  if (!hero.IsActive()) return;
  idleRadius = Body().Head.sphereColl->radius;
  headbuttRadius = idleRadius * 1.6f;
}

void HeadbuttAction::Update() {
  double now = Clock::Now();
  if (input.Dive.State) {
    dive.SetValue(true);
  } else if (dive) {
    if (now > delayUntil && dive.TimeElapsed() < 0.3 && hero.Status->ConsumeStamina(1.5f)) HeadbuttStart();
    dive.SetValue(false);
  }
  if (!IsHeadbutting) return;
  double elapsed = now - startTime;
  if (elapsed <= 0.235) return Strike(elapsed);
  if (elapsed <= 0.3) return;
  IsHeadbutting.SetValue(false);
  Body().Head.SetStriking(false, idleRadius);
}

void HeadbuttAction::Reset() {
  dive.SetValue(false);
  Body().Head.SetStriking(false, idleRadius);
}

void HeadbuttAction::HeadbuttStart() {
  startTime = hero.Status->lastAttackTimestamp = Clock::Now();
  delayUntil = startTime + Config().headbuttInterval * HeadbuttIntervalMultiplier.Value();
  Body().Head.controller->BeginSwing();
  IsHeadbutting.SetValue(true);
  dive.SetValue(false);
}

// The head goes back first, the chest leans in.
void HeadbuttAction::Strike(double elapsed) {
  BodyParts& body = Body();
  Vector3 way = movement.control->direction;
  if (hero.Targeting->HasTarget && hero.Targeting->Target()->coll)
    way = Normalized(hero.Targeting->Target()->coll->Bounds().center - body.Head.Position());
  Vector3 push = way * std::clamp(body.scale, 1.0f, 1.5f);
  float& radius = body.Head.sphereColl->radius;
  if (elapsed <= 0.1) {
    body.Breast.Push(push * 13.333f);
    body.Head.Push(push * -34.6658f);
    if (!movement.walking->isOnGround) {
      body.Breast.ATV1(body.Breast.Up(), Vector3::Up(), 20);
      body.Middle.ATV1(body.Middle.Forward(), way, 20);
    }
    radius = MoveTowards(radius, headbuttRadius, 0.5f);
    return;
  }
  body.Head.controller->Set(Property::Harmfull, true);
  if (movement.walking->isOnGround) {
    body.Breast.Push(push * -21.6f);
    body.Head.Push(push * 52.05f);
  } else {
    body.Head.Push(push * 30);
  }
  radius = MoveTowards(radius, headbuttRadius, 0.015f);
}

}  // namespace game
