/*
 * Lets a hero take a loose ball, carry it and kick it. The idle state offers the ball to heroes in
 * play, and Begin accepts one who passes the check. From then on each step repeats that check,
 * moves a kinematic anchor to which a spring ties the ball, and looks for a kick. Losing the ball
 * and taking it are both announced through OnDribblerChanged.
 */
#include "match/rules/modes/football/DribblingBall.h"

#include "engine/physics/Physics.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/DoubleJumpAction.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/DartBallAction.h"

namespace game {

void IdleBall::Update() {
  for (Hero& hero : *Hero::Spawned)
    if (Ref<PlayerData> record = hero.Character()->Data(); record && record->Connected() && !record->IsIgnored())
      controller.dribbling->Begin(&hero);
}

DribblingBall::DribblingBall(BallController& controller) : BallStateBase(controller) {
  Ref<Object> anchor = NewObject("joint", &controller);
  jointRigid = anchor->AddComponent<RigidBody>();
  jointRigid->useGravity = false;
  // The anchor moves only where it is told to, so the spring pulls the ball and not the anchor.
  jointRigid->SetKinematic(true);
  joint = anchor->AddComponent<SpringJoint>();
  joint->spring = joint->damper = 2000;
  joint->Release();
}

// Decides both who may take the ball and who may keep it. A kinematic ball is refused, which keeps
// it from everyone while it is held up before the kick-off.
bool DribblingBall::CheckCanDribble(const Ref<Hero>& candidate) const {
  constexpr float kReach = 1.4f;
  return candidate && !controller.rigid->IsKinematic() &&
         candidate->Character()->HealthState() == HealthState::Healthy &&
         candidate->Movement->disableUntil < Clock::Now() &&
         LengthSquared(controller.Position() - candidate->Body->Pelvis.Position()) < kReach * kReach;
}

bool DribblingBall::Begin(Hero* taker) {
  if (!CheckCanDribble(taker)) return false;
  hero = taker;
  Movement& movement = *hero->Movement;
  breakActions = {movement.punching, movement.jumping};
  if (auto* doubleJump = movement.GetAction<DoubleJumpAction>()) breakActions.Add(doubleJump);
  dartBallAction = movement.GetAction<DartBallAction>();
  // At 50 for 0.07 seconds the knee covers 3.5 at most, well beyond the reach of 1.4 from the
  // pelvis.
  if (dartBallAction) dartBallAction->Dart(controller.Position(), 0.07f, 50);
  controller.SetState(this);
  OnDribblerChanged->RaiseGuarded(this, hero);
  return true;
}

void DribblingBall::Start() {
  jointRigid->GetTransform()->SetPosition(controller.Position());
  joint->Connect(controller.rigid.Get());
}

void DribblingBall::Finish() {
  joint->Release();
  hero = nullptr;
  // The hero is cleared first, so listeners get null: nobody has the ball.
  OnDribblerChanged->RaiseGuarded(this, hero);
  breakActions.Clear();
}

void DribblingBall::Update() {
  if (!CheckCanDribble(hero)) {
    // A lost ball keeps a speed of 0.3 at most, so it doesn't shoot away. The return is needed
    // too, as the hero may be null here and the steps below use him.
    controller.rigid->SetVelocity(ClampLength(controller.rigid->Velocity(), 0.3f));
    return controller.SetState(nullptr);
  }
  for (const Ref<RagdollBreakableAction>& action : breakActions)
    if (action) action->DelayFor(0.3);
  // While the knee still darts at the ball, the anchor stays where it is.
  if (!dartBallAction || !dartBallAction->IsDarting()) Carry();
  Kick();
}

// The ball swings round its hero to where he goes, the faster the more he faces that way.
void DribblingBall::Carry() {
  const Vector3 feet = hero->Body->Anchor.Position(), way = hero->Movement->control->direction;
  const Vector3 side = Normalized(Tools::SetY(jointRigid->GetTransform()->Position() - feet, 0));
  const float facing = Dot(Tools::SetY(hero->Body->Breast.Forward(), 0), way);
  // With facing and way both of length 1, running straight ahead turns the ball by a fifth of the
  // angle in each step. Facing sideways gives 0.75 * 0.2 = 0.15, and running backwards 0.25 * 0.2
  // = 0.05.
  const Vector3 ahead = Slerp(side, way, Clamp01((facing + 1.5f) / 2) * 0.2f);
  RayHit ground;
  const bool hasGround =
      Physics::Ray(feet + ahead / 2, -Vector3::Up(), 3, Constants::Layers->ENVIRONMENT_SHIFTED, &ground);
  // Without ground below, the anchor goes to the ball itself, so the spring has nothing to pull.
  jointRigid->MoveTo(hasGround ? ground.point : controller.Position());
}

void DribblingBall::Kick() {
  const InputState& input = *hero->Input;
  const Vector3 aim = hero->Movement->control->aimDirection;
  // Whoever brings the stick back to its middle keeps the ball.
  if (input.Aim.State) lastAimDirection = aim;
  // The aim kept from the last step in which the stick was held counts, not the one at its
  // release. Zero means no strike.
  if (input.Aim.JustUp() && lastAimDirection != Vector3()) return controller.striking->Strike(*hero, lastAimDirection);
  if (!hero->Character()->IsAI()) return;
  if (input.Hit.JustUp()) return controller.shooting->Shoot(*hero);
  if (input.Jump.JustUp()) controller.passing->Pass(*hero);
}

}  // namespace game
