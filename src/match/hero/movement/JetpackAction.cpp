/*
 * Carries a hero through the air by the breast. The button sets the boost, which turns the
 * ignition on; the ignition outlasts the button, so the hero glides until it stands on the ground
 * or its energy falls below 1. Meanwhile a target point moves with the stick and the thrust, and
 * the breast gets the velocity that reaches it in one step.
 */
#include "match/hero/movement/JetpackAction.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/FallAction.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(JetPackProperties);

JetpackAction::JetpackAction(Hero& hero) : RagdollAction(hero) {
  if (!hero.IsActive()) return;
  hero.Status->OnHealthStateChanged.Add(this, [this](HealthState state) {
    if (state != HealthState::Healthy) Reset();
  });
}

void JetpackAction::OnModulesChanged() {
  // Lets go of the old kick first, so that one that stays isn't listened to twice.
  Destroy();
  kicking = movement.GetAction<JumpKickAction>();
  if (kicking) kicking->IsKicking.OnChanged.Add(this, &JetpackAction::OnKicking);
}

void JetpackAction::Destroy() {
  if (kicking) kicking->IsKicking.OnChanged.Remove(this, &JetpackAction::OnKicking);
  kicking = nullptr;
}

void JetpackAction::SetIgnition(bool on) {
  if (on == m_ignition) return;
  m_ignition = on;
  if (on)
    thrust = 0;
  else
    SetBoost(false);
  OnIgnitionChanged.RaiseGuarded(on);
}

void JetpackAction::SetBoost(bool on) {
  if (on == m_boost) return;
  m_boost = on;
  if (on) {
    SetIgnition(true);
    targetPos = Body().Breast.Position();
    FindGround();
  }
  OnBoostChanged.RaiseGuarded(on);
}

void JetpackAction::FindGround() {
  isOverGround =
      Physics::Ray(Body().Breast.Position(), -Vector3::Up(), 15, Constants::Layers->WALKABLE_SHIFTED, &groundHit);
}

void JetpackAction::Update() {
  SetBoost(input.Super.State);
  if ((!m_boost && movement.walking->isOnGround) || character->Energy() < 1) SetIgnition(false);
  if (!m_ignition) return;
  Fly();
  Pose();
}

void JetpackAction::Fly() {
  constexpr float kLead = 0.3f;  // of the point before the breast
  if (Clock::Steps() % 4 == 0) FindGround();
  Vector3 breast = Body().Breast.Position();
  targetPos += ClampLength(movement.control->rawDirection * (props.flySpeed * Clock::Delta()), kLead);
  // Keeps the target within 0.3 of the breast on each axis, so a hero held up by a wall doesn't
  // build up a long way to catch up.
  targetPos = Vector3::Each([](float at, float centre) { return std::clamp(at, centre - kLead, centre + kLead); },
                            targetPos, breast);
  // Climbs with the button held below the highest altitude, sinks gently where the ray finds no
  // ground, and otherwise goes down. At the default 1.5 a second, the thrust takes about 0.67 s
  // from 0 to 1.
  float wanted = -1;
  if (m_boost && targetPos.y < groundHit.point.y + props.maxAltitude) wanted = isOverGround ? 1 : -0.1f;
  thrust = MoveTowards(thrust, wanted, (m_boost ? props.thrustAccelSpeed : props.thrustDecelSpeed) * Clock::Delta());
  targetPos.y += thrust * props.flySpeed * Clock::Delta();
  Body().Breast.rigid->SetVelocity((targetPos - breast) / Physics::kStep);
}

void JetpackAction::Pose() {
  const ControlState& control = *movement.control;
  BodyPart& middle = Body().Middle;
  // Renewed in each step, so it runs out 0.2 s after the flight.
  movement.falling->disableUntilTime = Clock::Now() + 0.2;
  movement.jumping->PoseInAir();
  if (LengthSquared(control.rawDirection) > 0.01f)
    PhysX::RotateTowards(*middle.rigid, middle.Forward(), control.direction);
}

}  // namespace game
