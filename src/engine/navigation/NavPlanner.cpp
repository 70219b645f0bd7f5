/*
 * Steers one agent of the crowd on behalf of a component. Enabling registers the planner and tries
 * to put its agent on the mesh; before each step Update retries that if it failed, then copies the
 * fields and the stopped state to the agent. The agent's index is the shared state: while it is
 * -1, the setters refuse and positions come from the transform.
 */
#include "engine/navigation/NavPlanner.h"

#include "engine/navigation/NavWorld.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(NavPlanner);

namespace {

constexpr float kWarpReach = 1;
constexpr float kSight = 6;  // how far off it sees what it avoids

}  // namespace

void NavPlanner::OnEnabled() {
  NavWorld::Current->Add(*this);
  Warp(GetTransform()->Position());
}

void NavPlanner::OnDisabled() { NavWorld::Current->Remove(*this); }

bool NavPlanner::SetDestination(Vector3 goal) {
  NavWorld& world = *NavWorld::Current;
  if (!IsOnMesh()) return false;
  NavMesh::Place place = world.Mesh()->NearestEnd(goal);
  if (!place) return false;
  // Kept as asked, while the crowd gets the place on the mesh: a goal 1.2 above the floor is
  // returned unchanged by Destination.
  m_Destination = goal;
  return world.Crowd().requestMoveTarget(m_Agent, place.polygon, &place.point.x);
}

void NavPlanner::SetStopped(bool stopped) {
  if (IsOnMesh()) m_IsStopped = stopped;
}

bool NavPlanner::Warp(Vector3 position) {
  NavWorld& world = *NavWorld::Current;
  NavMesh* mesh = world.Mesh();
  NavMesh::Place place = mesh && IsActiveAndEnabled() ? mesh->Nearest(position, kWarpReach) : NavMesh::Place();
  if (!place) return false;
  m_Destination.reset();
  // Join replaces the agent by a new one, which drops path and velocity. It may find the crowd
  // full, hence the check after it.
  world.Join(m_Agent, place.point);
  return IsOnMesh();
}

void NavPlanner::Update(NavWorld& world) {
  if (!IsOnMesh() && !Warp(GetTransform()->Position())) return;
  dtCrowdAgent& agent = *world.Crowd().getEditableAgent(m_Agent);
  // Written before each step, so a changed field counts from the next one on. A radius of 0.5
  // gives an optimization range of 15.
  agent.params = {.radius = radius,
                  .height = height,
                  .maxAcceleration = acceleration,
                  .maxSpeed = speed,
                  .collisionQueryRange = kSight,
                  .pathOptimizationRange = 30 * radius,
                  .updateFlags = DT_CROWD_ANTICIPATE_TURNS | DT_CROWD_OBSTACLE_AVOIDANCE | DT_CROWD_OPTIMIZE_VIS |
                                 DT_CROWD_OPTIMIZE_TOPO};
  // The crowd leaves an agent alone that has no valid state; one that crosses a link arrives first.
  if (m_IsStopped && agent.state == DT_CROWDAGENT_STATE_WALKING) {
    agent.state = DT_CROWDAGENT_STATE_INVALID;
    // Otherwise it would set off again with its old velocity.
    std::fill_n(agent.vel, 3, 0.0f);
  } else if (!m_IsStopped && agent.state == DT_CROWDAGENT_STATE_INVALID) {
    agent.state = DT_CROWDAGENT_STATE_WALKING;
  }
}

Vector3 NavPlanner::Destination() const { return IsOnMesh() && m_Destination ? *m_Destination : NextPosition(); }

Vector3 NavPlanner::NextPosition() const {
  if (!IsOnMesh()) return GetTransform()->Position();
  const float* point = NavWorld::Current->Crowd().getAgent(m_Agent)->npos;
  return {point[0], point[1], point[2]};
}

}  // namespace engine
