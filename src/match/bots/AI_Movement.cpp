/*
 * Walks a bot to a destination or after a moving target by setting its hero's stick and jump
 * button. OnUpdate reads the hero's position, refreshes a followed target, repairs the agent's
 * path, and passes the way to the agent's next point to Head, which bends it away from drops
 * through OverGround. Without a destination, StepBack keeps the hero off edges. The edge checks
 * rest on IsAbyss, a ray down to walkable ground, which needs the Position and m_GroundHeight that
 * OnUpdate writes first.
 */
#include "match/bots/AI_Movement.h"

#include "engine/physics/Physics.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"

namespace game {

using engine::Physics;

namespace {

Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }

}  // namespace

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
  // Without this, a destination within 0.3 of the old one would count as the same and be ignored.
  UnsetDestination();
  StartMovement(destination);
  ArriveRadius = arriveRadius;
}

void AI_Movement::StartMovement(Vector3 destination) {
  constexpr float kSame = 0.3f;
  if (HasDestination && Length(destination - Destination) < kSame) return;
  // Not done when a destination merely shifts, or a chase after a moving target would reset the
  // stuck time again and again.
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
  if (Bot().Movement->walking->IsOnGround()) m_GroundHeight = Position.y;
  Agent.SetPosition(Position);
  WriggleIfHanging();
  if (m_FollowTarget) StartMovement(m_FollowTarget->Position());
  bool endsShort = Agent.Path.navPath.status == engine::NavPath::Partial && Clock::Now() - lastAgentRecalculate > 1.5;
  if (!Agent.IsOnNavMesh() || (HasDestination && !Agent.HasPath()) || StuckTimeElapsed() > 2 || endsShort) Anchor();
  // A followed target isn't forgotten here: the next update sets out for it again.
  if (HasDestination && DistanceSqr() < ArriveRadius * ArriveRadius) UnsetDestination();
  if (!HasDestination) return StepBack();
  if (!Agent.IsOnNavMesh()) return;
  if (LengthSquared(Agent.NextPosition - Position) > 2 * 2) Anchor();

  InputState& input = *Bot().Input;
  if (!Agent.HasPath()) {  // no way leads there: it waits
    input.Horizontal = input.Vertical = 0;
    return;
  }
  Vector3 way = Agent.NextPosition - Position;
  if (Clock::Now() > nextJumpCheck) {
    // A lower StickLimit brings more patience: at 0.5, the bot counts as stuck from 0.8 s. A jump
    // also needs no edge within 0.5, and ground at 1 and 2 ahead.
    bool jumps = (StuckTimeElapsed() > 0.4 / StickLimit || IsObstacleAhead(way)) && AwayFromEdge(0.5f) == Vector3() &&
                 CanLeap(way);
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
  way = OverGround(way);
  // Each axis is clamped by itself, so a far point gives full tilt: with a limit of 1, (3, 0.2)
  // becomes (1, 0.2).
  Bot().Input->Horizontal = std::clamp(way.x, -StickLimit, StickLimit);
  Bot().Input->Vertical = std::clamp(way.z, -StickLimit, StickLimit);
}

// Its way cuts corners, whom it chases may fall, and it runs on for a moment wherever its stick is. So it turns aside
// as little as it must; and where nothing helps, it brakes.
Vector3 AI_Movement::OverGround(Vector3 way) const {
  constexpr float kStride = 0.45f, kRunsOn = 0.2f, kFliesOn = 0.45f;
  const Vector3 own = Bot().Body->AnchorSphere.Position(), speed = Flat(Bot().Body->Pelvis.rigid->Velocity());
  if (IsAbyss(own)) return IsOnWay(own) ? way : NearestGround();
  // Where the hero gets to if it just runs on: at a speed of 4, that is 0.8 ahead on the ground
  // and 1.8 in the air.
  const Vector3 ahead = own + speed * (Bot().Movement->walking->IsOnGround() ? kRunsOn : kFliesOn);
  const Vector3 step = Normalized(Flat(way)) * kStride;
  for (float aside : {0, 30, -30, 60, -60, 90, -90, 135, -135, 180}) {
    const Quaternion turn = AngleAxis(aside, Vector3::Up());
    const Vector3 place = ahead + turn * step;
    // Only the straight way may lead over an abyss, and then just where the path itself crosses
    // it; a turn has to end above ground.
    if (!IsAbyss(place) || (aside == 0 && IsOnWay(place))) return turn * way;
  }
  return -Normalized(speed);
}

// The way there, from over an abyss.
Vector3 AI_Movement::NearestGround() const {
  const Vector3 own = Bot().Body->AnchorSphere.Position();
  // The nearest ring is searched first, so the first hit is on the closest one. With no ground
  // found out to 1.8 the result is zero, and the stick is let go.
  for (float distance : {0.35f, 0.7f, 1.2f, 1.8f})
    for (float aside = 0; aside < 360; aside += 45) {
      const Vector3 way = AngleAxis(aside, Vector3::Up()) * Vector3::Forward();
      if (!IsAbyss(own + way * distance)) return way;
    }
  return {};
}

Vector3 AI_Movement::AwayFromEdge(float margin) const {
  const Vector3 own = Bot().Body->AnchorSphere.Position();
  Vector3 way;
  for (float aside = 0; aside < 360; aside += 45) {
    const Vector3 side = AngleAxis(aside, Vector3::Up()) * Vector3::Forward();
    // Each drop pushes the other way. On a narrow ridge opposite sides cancel out, and the result
    // is zero, as with no edge near.
    if (IsAbyss(own + side * margin)) way -= side;
  }
  return LengthSquared(way) > 0.1f ? Normalized(way) : Vector3();
}

// From an edge at which it has come to stand, with nothing to do.
void AI_Movement::StepBack() {
  constexpr double kPause = 0.1;  // s, where it stands safe
  InputState& input = *Bot().Input;
  const Vector3 stick(input.Horizontal, 0, input.Vertical);
  // m_BackStep is what this method last put on the stick, so a value that is neither that nor zero
  // was set elsewhere and must stay.
  if (stick != Vector3() && stick != m_BackStep) return;  // somebody else steers
  if (m_BackStep == Vector3() && Clock::Now() < m_NextLook) return;
  m_NextLook = Clock::Now() + kPause;
  m_BackStep = AwayFromEdge(0.3f);
  input.Horizontal = m_BackStep.x, input.Vertical = m_BackStep.z;
}

bool AI_Movement::CanLeap(Vector3 way) const {
  const Vector3 own = Bot().Body->AnchorSphere.Position();
  way = Normalized(Flat(way));
  return !IsAbyss(own + way) && !IsAbyss(own + way * 2);
}

bool AI_Movement::IsAbyss(Vector3 place) const {
  constexpr float kDepth = 3.2f;  // it hops down from a bridge
  // Height above the last ground lengthens the ray, so a jump doesn't make the floor look too
  // deep: 0.8 up, the ray is 1 + 0.8 + 3.2 = 5 long.
  const float flies = std::max(Position.y - m_GroundHeight, 0.0f);
  return !Physics::Ray(place + Vector3::Up(), -Vector3::Up(), 1 + flies + kDepth, Constants::Layers->WALKABLE_SHIFTED);
}

// Its way crosses the abyss there by a link: a jump, or a platform that comes.
bool AI_Movement::IsOnWay(Vector3 place) const {
  constexpr float kBeside = 0.5f;
  if (!Agent.HasPath() || Agent.Path.Corners.size() < 2) return false;
  const Vector3 nearest = Agent.Path.GetPointAtDistance(Agent.Path.GetClosestDistanceAlongPath(place));
  // The nearest point of the path must itself be over the drop; a path that runs on firm ground
  // beside it doesn't count.
  return Length(Flat(nearest - place)) < kBeside && IsAbyss(nearest);
}

bool AI_Movement::IsObstacleAhead(Vector3 way) const {
  way = Normalized(way);
  way.y = 0;
  return way != Vector3() && Physics::Ray(Bot().Body->Middle.Position() + Vector3(0, 0.1f, 0), way, 0.6f,
                                          Constants::Layers->ENVIRONMENT_SHIFTED);
}

}  // namespace game
