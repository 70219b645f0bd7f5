/*
 * Turns a flying ball into a short lunge of the ragdoll. A change of the ball's state leads to
 * TryIntercept, which fixes the body part, the plane to meet the ball in and a deadline. Update
 * then steers the lunge anew each time, until the ball is near, dribbled or too late, and
 * EndInterception decides whether that was a save. The deadline windowEnd doubles as the sign that
 * a try is running, and Reset clears it.
 */
#include "match/rules/modes/football/InterceptBallAction.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/RagdollState.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/DartBallAction.h"
#include "match/rules/modes/football/Goalpost.h"

namespace game {

namespace {

const YoyoScaleTweenPreset handTweenPreset{3, 0.2f, 2, 0.3f, 0}, feetTweenPreset{3.5f, 0.2f, 2, 0.3f, 0};
constexpr float kStill = 0.01f;  // a speed or a length that counts as none

}  // namespace

InterceptBallAction::InterceptBallAction(Hero& hero) : RagdollAction(hero) {
  BallController::OnBallStateChanged->Add(this, &InterceptBallAction::OnBallStateChanged);
}

// The event isn't the hero's own, so a handler left in it would be called on an action that is
// gone.
void InterceptBallAction::Destroy() {
  BallController::OnBallStateChanged->Remove(this, &InterceptBallAction::OnBallStateChanged);
}

// ---- Whether it is worth a try

void InterceptBallAction::OnBallStateChanged(BallController* changed) {
  const BallStateBase* state = changed->State();
  auto tryAgainst = [&](const Ref<Hero>& kicker, const BallPath& path) {
    if (kicker->Character()->TeamID() != character->TeamID()) TryIntercept(changed, path);
  };
  // A shot is judged by the goal it aims at, whoever kicked it; passes and strikes are judged by
  // the kicker's team. A shot without a target falls through to the last branch and ends a running
  // try, while an idle ball leaves the try to Update.
  if (const ShootingBall& shot = *changed->shooting; state == &shot && shot.shootTarget) {
    if (shot.shootTarget->teamId == character->TeamID()) TryIntercept(changed, shot.path);
  } else if (const PassingBall& pass = *changed->passing; state == &pass) {
    tryAgainst(pass.fromHero, pass.path);
  } else if (const StrikingBall& strike = *changed->striking; state == &strike) {
    tryAgainst(strike.fromHero, strike.path);
  } else if (state != changed->idle.get() && IsIntercepting()) {
    EndInterception();
  }
}

void InterceptBallAction::TryIntercept(BallController* flying, const BallPath& path) {
  const float speed = Length(flying->rigid->Velocity());
  // The sum is finite only if both numbers are, so one test covers both. The speed is a divisor
  // below.
  if (!std::isfinite(speed + path.TotalDistance) || speed < kStill || path.TotalDistance < kStill) return;
  const Vector3 pelvis = Body().Pelvis.Position(), passing = path.GetClosestPosition(pelvis), from = flying->Position();
  const InterceptType chosen = TypeFor(passing);
  // The normal is level, so the plane stands upright through the pelvis, facing the ball. The
  // distance is taken within it: how far he must reach sideways or up, not how far ahead the ball
  // passes.
  const Plane across{Normalized(Tools::SetY(from - passing, 0)), pelvis};
  if (chosen == InterceptType::None || Distance(across.Closest(passing), pelvis) > maxDistance) return;
  ball = flying;
  type = chosen;
  knee = DartBallAction::KneeNearer(Body(), from);
  plane = across;
  maxPositionY = passing.y;
  // The flight time and 0.4 seconds of grace: 10 units at a speed of 20 give 0.5 + 0.4 = 0.9. A
  // ball that is almost there still leaves 0.5.
  windowEnd = Clock::Now() + std::max(Distance(passing, from) / speed, 0.1f) + 0.4;
}

InterceptType InterceptBallAction::TypeFor(Vector3 passing) const {
  using enum InterceptType;
  const float height = passing.y - Body().Pelvis.Position().y;
  if (height > maxJumpHeight) return None;
  if (height < 0.4f) return IsFlagSet(types, Feet) ? Feet : None;
  // The length is squared, so this means within about 0.71 of the head. With all types allowed, a
  // ball further off goes to the hands; without Hands the head tries for it anyway.
  const bool isAtHead = LengthSquared(passing - Body().Head.Position()) < 0.5f;
  if (IsFlagSet(types, Head) && (isAtHead || !IsFlagSet(types, Hands))) return Head;
  return IsFlagSet(types, Hands) ? Hands : None;
}

// ---- The try

BodyPart& InterceptBallAction::MeetingPart() const {
  // For the hands, too, the head is what counts, both for the distance to the ball and for the
  // lunge's aim.
  return type == InterceptType::Feet ? Body().LegOf(knee).knee : Body().Head;
}

float InterceptBallAction::DistanceToBall() const {
  // Infinity for a missing ball makes EndInterception return before it touches one.
  return ball ? Distance(ball->Position(), MeetingPart().Position()) : INFINITY;
}

void InterceptBallAction::Update() {
  if (!IsIntercepting()) return;
  if (!ball || Clock::Now() > *windowEnd) return EndInterception();
  // Reset instead of EndInterception: a hero who is no longer healthy stops without being credited
  // with a save.
  if (character->HealthState() != HealthState::Healthy) return Reset();
  if (DistanceToBall() < 0.5f || ball->State() == ball->dribbling.get()) return EndInterception();
  Vector3 meeting = plane.Closest(ball->Position());
  // A ball that is still higher than where its path passes him doesn't draw him above that point.
  meeting.y = std::min(meeting.y, maxPositionY);
  const float seconds = Distance(meeting, ball->Position()) / std::max(Length(ball->rigid->Velocity()), kStill);
  ragdoll->appliedForce = 0;
  // The speed that brings the part there together with the ball: 1 unit to go, with the ball 5
  // away at a speed of 10, gives 0.5 seconds and so 2. The limit of 20 holds when hardly any time
  // is left.
  Lunge(ClampLength((meeting - MeetingPart().Position()) / std::max(seconds, 0.01f), 20));
}

void InterceptBallAction::Lunge(Vector3 velocity) {
  BodyParts& body = Body();
  HeroTransformSyncher& look = *hero.Syncher();
  auto move = [&](std::initializer_list<BodyPart*> parts, float share) {
    for (BodyPart* part : parts) part->rigid->SetVelocity(velocity * share);
  };
  if (type == InterceptType::Head) {
    move({&body.Head}, 1.2f);
    move({&body.Breast}, 1);
    look.headbuttTween.Play(handTweenPreset);
  } else if (type == InterceptType::Hands) {
    move({&body.LeftFoot, &body.RightFoot}, 0);
    move({&body.Head}, 1);
    move({&body.LeftHand, &body.RightHand, &body.LeftArm, &body.RightArm}, 1.2f);
    look.leftPunchTween.Play(handTweenPreset);
    look.rightPunchTween.Play(handTweenPreset);
  } else {
    move({&body.LeftHand, &body.RightHand}, 0);
    move({&body.Pelvis}, 1);
    move({&MeetingPart()}, 1.2f);
    look.KickTween(knee).Play(feetTweenPreset);
  }
}

// A ball that is no longer a shot counts as saved, too, if it was one a moment ago and nobody else has saved it.
void InterceptBallAction::EndInterception() {
  // This comes before SetState, so that OnBallStateChanged finds no running try to end a second
  // time. It keeps ball, type and knee, which the distance below needs.
  Reset();
  if (DistanceToBall() >= 1) return;
  if (ball->IsShot()) {
    ball->SetState(nullptr);
    const Vector3 velocity = ball->rigid->Velocity();
    // Mirrors the velocity at the plane and keeps the speed: with the normal (0, 0, 1), (3, 0,
    // -10) becomes (3, 0, 10).
    ball->rigid->SetVelocity(velocity - plane.normal * (2 * Dot(velocity, plane.normal)));
  } else {
    const IFootballEventRecord* shot = ball->events.GetLastEvent(kAnyShot, 1.5);
    // For a shot 1.2 seconds ago, a save within the last 1.2 seconds means that this one has been
    // credited already.
    if (!shot || ball->events.GetLastEvent(FootballEventType::GoalInterception, shot->TimeElapsed())) return;
  }
  ball->events.Add(FootballGoalInterceptionEvent(character->ControllerID()));
}

void InterceptBallAction::Reset() {
  windowEnd.reset();
  // Stops the whole body, or the lunge's last velocity would carry it on.
  for (BodyPart* part : Body().All) part->rigid->SetVelocity({});
  HeroTransformSyncher& look = *hero.Syncher();
  for (YoyoScaleTween* pulse :
       {&look.headbuttTween, &look.leftPunchTween, &look.rightPunchTween, &look.leftKickTween, &look.rightKickTween})
    if (pulse->isPlaying) pulse->Play(0, 0, 0.5f);
}

}  // namespace game
