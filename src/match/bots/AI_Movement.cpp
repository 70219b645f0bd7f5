#include "match/bots/AI_Movement.h"

#include "engine/physics/Physics.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"

namespace game {

using engine::Physics;

void AI_Movement::OnInitialize() { Agent.Path.distanceDimension = Dimension::XZ; }

float AI_Movement::DistanceSqr() const {
  Vector3 way = Destination - Position;
  return way.x * way.x + way.z * way.z;
}
double AI_Movement::TimeElapsed() const { return Clock::Now() - destinitionSetTimestamp; }
double AI_Movement::StuckTimeElapsed() const {
  return HasDestination ? Clock::Now() - Agent.LastProgressionTimestamp : -1;
}

void AI_Movement::SetFollowTarget(Transform* target) {
  if (m_FollowTarget == target) return;
  m_FollowTarget = target;
  target ? StartMovement(target->Position()) : UnsetDestination();
}

void AI_Movement::SetDestination(Vector3 destination, float arriveRadius) {
  m_FollowTarget = nullptr;
  UnsetDestination();
  StartMovement(destination);
  ArriveRadius = arriveRadius;
}

void AI_Movement::StartMovement(Vector3 destination) {
  constexpr float kSame = 0.3f;
  if (HasDestination && Length(destination - Destination) < kSame) return;
  if (!HasDestination) Agent.LastProgressionTimestamp = Clock::Now();  // who sets out isn't stuck
  Destination = destination;
  HasDestination = true;
  destinitionSetTimestamp = Clock::Now();
  Agent.SetPosition(Position);
  Agent.SetDestination(destination);
}

void AI_Movement::UnsetDestination() {
  HasDestination = false;
  Agent.UnsetDestination();
  if (m_Manager && m_Manager->hero) Bot().Input->Horizontal = Bot().Input->Vertical = 0;
}

void AI_Movement::AgentRecalculate() {
  if (!HasDestination || !Agent.IsOnNavMesh() || Clock::Now() - lastAgentRecalculate <= 0.2) return;
  lastAgentRecalculate = Clock::Now();
  Agent.RecalculatePath();
}

void AI_Movement::Anchor() {
  Agent.Warp(Position);
  AgentRecalculate();
}

void AI_Movement::OnUpdate() {
  Position = Bot().Body->AnchorSphere.Position();
  Agent.SetPosition(Position);
  WriggleIfHanging();
  if (m_FollowTarget) StartMovement(m_FollowTarget->Position());
  bool endsShort = Agent.Path.navPath.status == engine::NavPath::Partial && Clock::Now() - lastAgentRecalculate > 1.5;
  if (!Agent.IsOnNavMesh() || (HasDestination && !Agent.HasPath()) || StuckTimeElapsed() > 2 || endsShort) Anchor();
  if (HasDestination && DistanceSqr() < ArriveRadius * ArriveRadius) UnsetDestination();
  if (!HasDestination || !Agent.IsOnNavMesh()) return;
  if (LengthSquared(Agent.NextPosition - Position) > 2 * 2) Anchor();

  InputState& input = *Bot().Input;
  if (!Agent.HasPath()) {  // no way leads there: it waits
    input.Horizontal = input.Vertical = 0;
    return;
  }
  Vector3 way = Agent.NextPosition - Position;
  if (Clock::Now() > nextJumpCheck) {
    bool jumps = StuckTimeElapsed() > 0.4 / StickLimit || IsObstacleAhead(way);
    if (jumps) input.Jump.Press(0.6f);
    nextJumpCheck = Clock::Now() + (jumps ? 1 : 0.05);
  }
  Head(way);
}

// Over a railing, with no ground under its feet, it can neither walk nor jump. Headbutts throw it off.
void AI_Movement::WriggleIfHanging() {
  constexpr double kLongerThanAFall = 1.5, kPause = 0.5;
  const game::Movement& body = *Bot().Movement;
  if (body.ragdoll->State() != HeroState::Fall || Clock::Now() < body.walking->onGroundChangeTime + kLongerThanAFall ||
      Length(Bot().Body->Pelvis.rigid->Velocity()) > 1 || Clock::Now() < m_NextWriggle)
    return;
  m_NextWriggle = Clock::Now() + kPause;
  Bot().Input->Dive.Press(0.1f);
}

void AI_Movement::Head(Vector3 way) {
  // Victims lie at the abyss, and roll into it: it doesn't follow them.
  if (m_Manager->Attack->State() == AI_Attack::AttackState::Kill && IsAbyssAhead(way)) way = -Normalized(way);
  Bot().Input->Horizontal = std::clamp(way.x, -StickLimit, StickLimit);
  Bot().Input->Vertical = std::clamp(way.z, -StickLimit, StickLimit);
}

bool AI_Movement::IsAbyssAhead(Vector3 way) const {
  constexpr float kStride = 0.45f, kDepth = 2.5f;
  Vector3 ahead = Bot().Body->AnchorSphere.Position() + Normalized(Vector3(way.x, 0, way.z)) * kStride;
  return !Physics::Ray(ahead + Vector3::Up(), -Vector3::Up(), 1 + kDepth, Constants::Layers->WALKABLE_SHIFTED);
}

bool AI_Movement::IsObstacleAhead(Vector3 way) const {
  way = Normalized(way);
  way.y = 0;
  return way != Vector3() && Physics::Ray(Bot().Body->Middle.Position() + Vector3(0, 0.1f, 0), way, 0.6f,
                                          Constants::Layers->ENVIRONMENT_SHIFTED);
}

}  // namespace game
