#pragma once

#include "match/bots/NavigationPath.h"

namespace game {

// Knows the way for a body that somebody else moves: it is told where the body is, and says where to head.
class NavigationAgent {
 public:
  int areaMask = -1;
  float agentRadius = 1.5f;  // so near the ground it counts as on it; a quarter of it is progress
  float pathRecalculateThreshold = 0.5f;
  float lookForwardDistance = 1;
  NavigationPath Path{64};

  Vector3 Position() const { return m_position; }
  void SetPosition(Vector3 position);
  Vector3 Destination() const { return m_destination; }
  void SetDestination(Vector3 destination);
  void UnsetDestination();
  bool HasDestination() const { return m_HasDestination; }

  Vector3 NextPosition;                 // a little further along the path than the body
  Vector3 NextCorner;                   // behind that
  float Distance = 0;                   // how far along the path the body is
  double LastProgressionTimestamp = 0;  // game time

  bool IsOnNavMesh();
  bool HasPath() const { return Path.navPath.status != engine::NavPath::Invalid; }
  void RecalculatePath();
  void Warp(Vector3 position);

 private:
  void Recalculate(bool force);

  Vector3 m_position, m_destination;
  Vector3 lastPosition{std::numeric_limits<float>::max()};
  float prevDistance = 0;
  bool m_HasDestination = false;
  bool m_IsOnNavMesh = false, navMeshHitDirty = false;
};

}  // namespace game
