/*
 * Drives the nearer knee at a fixed point for a short time. Dart picks the knee and sets the
 * deadline, Update steers it step by step, and once the deadline has passed, Reset forgets the
 * knee.
 */
#include "match/rules/modes/football/DartBallAction.h"

#include "engine/physics/Physics.h"
#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/RagdollState.h"
#include "match/hero/rig/HeroTransformSyncher.h"

namespace game {

namespace {

const YoyoScaleTweenPreset dartTweenPreset{3.5f, 0.05f, 0.4f, 0.3f, 0};

}  // namespace

Side DartBallAction::KneeNearer(const BodyParts& body, Vector3 point) {
  return Distance(body.LeftKnee.Position(), point) < Distance(body.RightKnee.Position(), point) ? Side::Left
                                                                                                : Side::Right;
}

void DartBallAction::Dart(Vector3 target, float maxDuration, float maxVelocity) {
  const Side side = KneeNearer(Body(), target);
  bodyPart = &Body().LegOf(side).knee;
  targetPoint = target;
  velocity = maxVelocity;
  endTime = Clock::Now() + maxDuration;
  hero.Syncher()->KickTween(side).Play(dartTweenPreset);
}

bool DartBallAction::IsDarting() const { return bodyPart && Clock::Now() <= endTime; }

void DartBallAction::Update() {
  if (!IsDarting()) return Reset();
  ragdoll->appliedForce = 0;
  // The gap divided by the step's length is the speed that closes it in one step. The clamp caps
  // that speed, so a far point takes several steps.
  bodyPart->rigid->SetVelocity(ClampLength((targetPoint - bodyPart->Position()) / Physics::kStep, velocity));
}

}  // namespace game
