/*
 * Drives a chicken on the host by physics: a ball rolls, a body turns and waddles above it, and a
 * planner runs ahead as the point to follow. Each physics step checks the ground, looks for a
 * target, and then, if the chicken stands and nobody holds it, applies the forces. Targets either
 * lure or scare; SearchTarget picks by priority and PlanWay turns the choice into a destination
 * and a speed. Clients have no planner and skip all of this.
 */
#include "match/rules/modes/chicken/ChickenController.h"

#include "engine/motion/Tween.h"
#include "engine/navigation/NavPlanner.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "foundation/core/SceneTools.h"
#include "foundation/physics/PhysX.h"
#include "match/hero/Hero.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/chicken/ChickenTarget.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(ChickenController);

namespace {

constexpr double kLookInterval = 0.1;

}  // namespace

void ChickenController::OnCreate() {
  // SetUp alone assigns agent, and OnPhysicsStep takes an empty agent as the sign of a client.
  if (net::NetworkServer::IsActive()) SetUp();
  if (net::NetworkClient::IsActive()) Tweens::Scale(bonesRoot, Vector3(1), 0.5f).From(0).Ease(Ease::OutBack);
  body->SetCentreOfMass({0, -0.05f, 0});
}

void ChickenController::SetUp() {
  random01 = Random::Float(0, 1);
  runSpeed = Random::Float(runSpeedMin, runSpeedMax);
  currentSpeed = walkSpeed = Random::Float(walkSpeedMin, walkSpeedMax);
  agent = Tools::FindChild<NavPlanner>(this);
  chickenObject = Get<ChickenObject>();
  for (const Ref<RigidBody>& piece : {body, anchor, sphere})
    if (piece && physicsParent != piece->GetTransform()) piece->GetTransform()->SetParent(physicsParent.Get());
  // The two overlap or touch all the time, and contacts between them would disturb the balance.
  Physics::Ignore(*sphere->Get<Collider>(), *body->Get<Collider>());
  sphere->maxAngularVelocity = runSpeedMax;
}

void ChickenController::OnDestroying() {
  // Otherwise the target would go on listing a destroyed user.
  if (m_target) m_target->RemoveUser(this);
}

void ChickenController::OnPhysicsStep() {
  if (!agent) return;  // on a client
  CheckGround();
  // Runs for a lifted chicken too, so its target may change while it is carried.
  SearchTarget();
  if (!HasAppledForce()) return;
  Walk();
  Waddle();
  KeepPlannerNear();
}

bool ChickenController::HasAppledForce() const {
  return IsOnGround && !chickenObject->LiftedBy.CurrentlyPickedUpBy && applyedForce >= 0.01f;
}

bool ChickenController::IsStuck() const {
  return HasAppledForce() && Clock::Now() - lastSignificantVelocityTimestamp > 0.2;
}

void ChickenController::CheckGround() {
  // Stuck means 0.2 seconds of walking with the ball below a speed of about 0.32, the root of 0.1.
  if (LengthSquared(sphere->Velocity()) > 0.1f) lastSignificantVelocityTimestamp = Clock::Now();
  if (Clock::Now() < nextGroundCheckTimestamp) return;
  nextGroundCheckTimestamp = Clock::Now() + kLookInterval;
  // With the default radius of 0.3 the ray reaches 0.36 below the body's position.
  IsOnGround = Physics::Ray(Position(), -Vector3::Up(), bodyRadius * 1.2f, walkableLayers);
}

// ---- Where to

void ChickenController::SetTarget(Ref<ChickenTarget> target) {
  if (target == m_target) return;
  if (m_target) m_target->RemoveUser(this);
  m_target = target;
  if (m_target) m_target->AddUser(this);
  OnTargetChanged->RaiseGuarded(this);
}

void ChickenController::SearchTarget() {
  if (!agent->IsOnMesh() || Clock::Now() < lastSearchTargetTimestamp + kLookInterval) return;
  lastSearchTargetTimestamp = Clock::Now();
  // Dropped before the search, so that a target of lower priority can win again.
  if (IsStuck() || (m_target && IsDoneWith(*m_target))) DropTarget();

  // From a random one on, so that chickens part between equal ones.
  const int first = Random::Int(0, ChickenTarget::Spawned->Count());
  // The first pass takes the targets from the random index on, the second those before it: with 5
  // targets and first = 3 the order is 3, 4, 0, 1, 2. Only a strictly higher priority replaces the
  // choice, so the first met of equals stays. OnTargetChanged may be raised several times on the
  // way up.
  for (bool hasWrapped : {false, true}) {
    int index = 0;
    for (ChickenTarget& target : *ChickenTarget::Spawned)
      if ((index++ < first) == hasWrapped && (!m_target || target.priority > m_target->priority) && IsCandidate(target))
        SetTarget(&target);
  }
  if (m_target) PlanWay(*m_target);
}

bool ChickenController::IsDoneWith(const ChickenTarget& target) const {
  return target.targetType == ChickenTarget::TargetType::Ignore ||
         !target.IsInsideOuterRadius(Position(), bodyRadius) ||
         (target.Lures() && target.IsInsideInnerRadius(Position(), bodyRadius));
}

// A danger is noticed within its inner radius but let go only beyond the outer one, so a chicken
// does not waver at the border. A lure already reached is no candidate, or it would be picked
// again right after it was dropped.
bool ChickenController::IsCandidate(const ChickenTarget& target) const {
  if (target.Lures()) return !IsDoneWith(target);
  if (target.Scares()) return target.IsInsideInnerRadius(Position(), bodyRadius);
  return target.targetType != ChickenTarget::TargetType::Ignore;
}

void ChickenController::DropTarget() {
  if (IsStuck()) agent->Warp(Position());
  SetTarget(nullptr);
  agent->SetStopped(true);
  // Gives the chicken another 0.2 seconds before it counts as stuck. The IsStuck test above has to
  // come first, since this line resets it.
  lastSignificantVelocityTimestamp = Clock::Now();
}

void ChickenController::PlanWay(const ChickenTarget& target) {
  agent->SetStopped(false);
  // A destination that still serves is kept, so the planner gets a new one only when the target
  // has moved away from it, or when a refuge has come within the danger's outer radius.
  if (target.Lures() && !target.IsInsideInnerRadius(agent->Destination(), bodyRadius))
    agent->SetDestination(target.GetTransform()->Position());
  if (target.Scares() && target.IsInsideOuterRadius(agent->Destination(), bodyRadius)) PlanFlight(target);
  currentSpeed = target.Hurries() ? runSpeed : walkSpeed;
}

// Straight away, or else anywhere.
void ChickenController::PlanFlight(const ChickenTarget& danger) {
  Vector3 direction = Normalized(Position() - danger.Position());
  for (int tries = 5; tries > 0; --tries) {
    Vector3 refuge;
    // Measured from the danger, not from the chicken: an outer radius of 5 and a body radius of
    // 0.3 give a point 5.6 away. If all five tries fail, the old destination stays.
    if (Navigation::Nearest(danger.Position() + direction * (danger.outerRadius + 2 * bodyRadius), 3, -1, refuge)) {
      agent->SetDestination(refuge);
      return;
    }
    Vector2 any = Normalized(Random::InCircle());
    direction = {any.x, 0, any.y};
  }
}

// ---- Walking

void ChickenController::Walk() {
  const Transform& pose = *body->GetTransform();
  const Vector3 way = walkTargetDirection = Normalized(agent->NextPosition() - Position()), forward = pose.Forward();
  body->Add(CounterForce * applyedForce, ForceMode::VelocityChange);
  sphere->Add(-CounterForce * applyedForce, ForceMode::VelocityChange);
  // Keeps the body's own forward.y, so this call concerns the heading alone; the next one brings
  // the body upright.
  PhysX::ATV1(*body, forward, {way.x, forward.y, way.z}, 0.01f, applyedForce * 20);
  PhysX::ATV1(*body, pose.Up(), Vector3::Up(), 0.01f, applyedForce * 20);

  // A chicken turns before it rolls: sideways or backwards to its way it gets 0, a dot product of
  // 0.5 gives 0.65 of the speed, and from about 0.77 on it gets all of it.
  const float spin = Clamp01(Dot(forward, way) * 1.3f) * applyedForce * currentSpeed;
  // The axis lies across the way: to go along +z the ball turns about +x. The spin changes by 5 at
  // most per step.
  sphere->SetAngularVelocity(MoveTowards(sphere->AngularVelocity(), Vector3(way.z, 0, -way.x) * spin, 5));
}

void ChickenController::Waddle() {
  // With runSpeedMax at 20 there is no waddle up to a spin of 1.
  if (InverseLerp(0, runSpeedMax, Length(sphere->AngularVelocity())) <= 0.05f) return;
  const float haste = InverseLerp(walkSpeed, runSpeed, currentSpeed);
  // random01 shifts the time, so that a flock does not sway in step.
  const float swing = float(std::sin(Lerp(walkAnimSpeed, runAnimSpeed, haste) * (Clock::Now() + random01)));
  body->AddLocalTorque(Lerp(WalkRelativeTorque, RunRelativeTorque, haste) * applyedForce * swing,
                       ForceMode::VelocityChange);
}

void ChickenController::KeepPlannerNear() {
  if (!agent->IsOnMesh()) return;
  const float gap = LengthSquared(agent->NextPosition() - Position());
  // The gap is squared. Beyond about 0.55 the planner waits for the body; beyond about 0.77 it is
  // put just in front of it and sent to the same destination again.
  agent->SetStopped(gap > 0.3f || !m_target);
  if (gap <= 0.6f) return;
  const Vector3 destination = agent->Destination();
  if (agent->Warp(Position() + body->GetTransform()->Forward() / 10)) agent->SetDestination(destination);
}

}  // namespace game
