/*
 * Follows a body along a path and keeps NextPosition and NextCorner a little ahead of it. A new
 * destination or a warp recalculates by force, while reported positions do so just after enough
 * movement. Whether the body is on the mesh is looked up on demand and cached until the next
 * recalculation.
 */
#include "match/bots/NavigationAgent.h"

#include "engine/navigation/Navigation.h"
#include "engine/world/Clock.h"

namespace game {

void NavigationAgent::SetPosition(Vector3 position) {
  Vector3 former = std::exchange(m_position, position);
  if (Length(position - lastPosition) <= agentRadius / 4) return;
  lastPosition = former;
  LastProgressionTimestamp = Clock::Now();
  Recalculate(false);
}

void NavigationAgent::SetDestination(Vector3 destination) {
  // Measured from the last accepted destination, so small shifts add up: at 0.2 a call in one
  // direction and the default 0.5, the third recalculates.
  if (m_HasDestination && Length(destination - m_destination) < pathRecalculateThreshold) return;
  m_HasDestination = true;
  m_destination = destination;
  RecalculatePath();
}

void NavigationAgent::UnsetDestination() {
  if (!std::exchange(m_HasDestination, false)) return;
  RecalculatePath();
}

bool NavigationAgent::IsOnNavMesh() {
  Vector3 nearest;
  if (std::exchange(navMeshHitDirty, false))
    m_IsOnNavMesh = engine::Navigation::Nearest(m_position, agentRadius, areaMask, nearest);
  return m_IsOnNavMesh;
}

void NavigationAgent::RecalculatePath() {
  if (!m_HasDestination) return Path.Clear();
  Path.Calculate(m_position, m_destination, areaMask);
  // Forced, because prevDistance was measured on the old path.
  Recalculate(true);
}

void NavigationAgent::Warp(Vector3 position) {
  SetPosition(position);
  Recalculate(true);
}

// Whoever is pushed back along the path keeps heading where he was.
void NavigationAgent::Recalculate(bool force) {
  navMeshHitDirty = true;
  Distance = Path.GetClosestDistanceAlongPath(m_position);
  // At prevDistance 4, a Distance of 3.9 keeps the old heading, but 3.97 still refreshes it.
  if (!force && (!m_HasDestination || prevDistance >= Distance + 0.05f)) return;
  TimeOnPath ahead = Path.CalculatePercentOnPathData(Path.TimeAt(Distance + lookForwardDistance));
  NextPosition = Path.GetPoint(ahead);
  NextCorner = Path.Corners.empty() ? Vector3() : Path.Corners[ahead.nextIdx];
  prevDistance = Distance;
}

}  // namespace game
