/*
 * Owns the mesh and the crowd of a world and keeps the components' indices into them valid. Build
 * and Clear replace or drop both and set the indices to -1, so that links, obstacles and planners
 * enter anew when they are next updated. Step brings the links up to date, then obstacles and
 * planners, and only then moves the crowd.
 */
#include "engine/navigation/NavWorld.h"

#include "engine/world/Clock.h"

namespace engine {
namespace {

constexpr int kMostAgents = 128;   // more planners and obstacles stay out
constexpr float kWidestAgent = 2;  // wider ones are noticed late

}  // namespace

void NavWorld::Build(std::unique_ptr<NavGround> ground) {
  Clear();
  if (ground->IsEmpty()) return;
  m_Mesh = std::make_unique<NavMesh>(std::move(ground));
  m_Crowd = std::make_unique<dtCrowd>();
  m_Crowd->init(kMostAgents, kWidestAgent, &m_Mesh->Detour());
  dtObstacleAvoidanceParams avoidance = *m_Crowd->getObstacleAvoidanceParams(0);
  avoidance.adaptiveDivs = 5;
  avoidance.adaptiveDepth = 2;  // a third of the ways that it would try, and as good
  m_Crowd->setObstacleAvoidanceParams(0, &avoidance);
}

void NavWorld::Clear() {
  // The crowd goes first because it holds a pointer to the mesh.
  m_Crowd.reset();
  m_Mesh.reset();
  for (NavPlanner& planner : m_Planners) planner.m_Agent = -1;
  for (NavObstacle& obstacle : m_Obstacles) obstacle.m_Agent = -1;
  for (NavLink& link : m_Links) {
    link.m_Number = -1;
    link.m_AreEndsKnown = false;
  }
}

NavMesh* NavWorld::Mesh() {
  if (!m_Mesh) return nullptr;
  // All links report before the one Refresh, so many changes cost a single rebuild.
  for (NavLink& link : m_Links) link.Update(*m_Mesh);
  m_Mesh->Refresh();
  return m_Mesh.get();
}

void NavWorld::Remove(NavLink& link) {
  m_Links.Remove(&link);
  // The link is closed and its number stays taken. A number of 0 or more implies a mesh, as Clear
  // resets it.
  if (link.m_Number >= 0) m_Mesh->OpenLink(link.m_Number, false, link.bothWays);
}

void NavWorld::Remove(NavObstacle& obstacle) {
  m_Obstacles.Remove(&obstacle);
  Leave(obstacle.m_Agent);
}

void NavWorld::Remove(NavPlanner& planner) {
  m_Planners.Remove(&planner);
  Leave(planner.m_Agent);
}

void NavWorld::Join(int& agent, Vector3 point) {
  Leave(agent);
  // Zeros serve until the component's Update writes the real values.
  dtCrowdAgentParams params{};
  agent = m_Crowd->addAgent(&point.x, &params);
}

void NavWorld::Leave(int& agent) {
  if (agent >= 0) m_Crowd->removeAgent(agent);
  agent = -1;
}

void NavWorld::Step() {
  if (m_Planners.IsEmpty() || !Mesh()) return;
  for (NavObstacle& obstacle : m_Obstacles) obstacle.Update(*this);
  for (NavPlanner& planner : m_Planners) planner.Update(*this);
  m_Crowd->update(float(kStep), nullptr);
}

}  // namespace engine
