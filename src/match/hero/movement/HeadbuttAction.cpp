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

namespace {

// Pushes and holds as in WalkAction. How soon the next one comes is the hero's `config`.
constexpr float kStamina = 1.5f;       // a punch takes 1
constexpr double kLongestPress = 0.3;  // s; a longer one only dives

// Its parts, in seconds from the start
constexpr double kBackEnd = 0.1, kStrikeEnd = 0.235, kEnd = 0.3;

// On the ground chest and head are pushed against each other. The chest weighs 15 kg and the head 6, so he stays where
// he is: change both pushes of a pair together. In the air only the head goes ahead, and takes him along.
constexpr float kChestLean = 13.333f, kHeadBack = 34.6658f;
constexpr float kChestBack = 21.6f, kHeadStrike = 52.05f;
constexpr float kHeadStrikeInAir = 30;
constexpr float kMostScale = 1.5f;  // of the hero: larger ones strike no harder
constexpr float kHoldInAir = 20;

constexpr float kHeadGrowth = 1.6f;
constexpr float kGrowth = 0.5f, kSlowGrowth = 0.015f;  // in a step; while it goes back, and while it strikes

}  // namespace

HeadbuttAction::HeadbuttAction(Hero& hero) : RagdollAction(hero) {
  if (!hero.IsActive()) return;
  idleRadius = Body().Head.sphereColl->radius;
  headbuttRadius = idleRadius * kHeadGrowth;
}

void HeadbuttAction::Update() {
  double now = Clock::Now();
  if (input.Dive.State) {
    dive.SetValue(true);
  } else if (dive) {
    if (now > delayUntil && dive.TimeElapsed() < kLongestPress && hero.Status->ConsumeStamina(kStamina))
      HeadbuttStart();
    dive.SetValue(false);
  }
  if (!IsHeadbutting) return;
  double elapsed = now - startTime;
  if (elapsed <= kStrikeEnd) return Strike(elapsed);
  if (elapsed <= kEnd) return;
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
  Vector3 push = way * std::clamp(body.scale, 1.0f, kMostScale);
  float& radius = body.Head.sphereColl->radius;
  if (elapsed <= kBackEnd) {
    body.Breast.Push(push * kChestLean);
    body.Head.Push(push * -kHeadBack);
    if (!movement.walking->isOnGround) {
      body.Breast.ATV1(body.Breast.Up(), Vector3::Up(), kHoldInAir);
      body.Middle.ATV1(body.Middle.Forward(), way, kHoldInAir);
    }
    radius = MoveTowards(radius, headbuttRadius, kGrowth);
    return;
  }
  body.Head.controller->Set(Property::Harmfull, true);
  if (movement.walking->isOnGround) {
    body.Breast.Push(push * -kChestBack);
    body.Head.Push(push * kHeadStrike);
  } else {
    body.Head.Push(push * kHeadStrikeInAir);
  }
  radius = MoveTowards(radius, headbuttRadius, kSlowGrowth);
}

}  // namespace game
