#pragma once

#include "engine/world/Component.h"

namespace engine {

class NavWorld;

// Plans a walk and moves nothing: a point of its own runs along the path by itself. Whoever owns the planner follows
// it, stops it when it gets too far ahead and warps it when it is lost.
class NavPlanner : public Component {
  DESCRIBED(NavPlanner, Component)

 public:
  FIELD(radius, float) = 0.5f;
  FIELD(height, float) = 2;
  FIELD(speed, float) = 3.5f;
  FIELD(acceleration, float) = 8;

  // Off the mesh nothing can be set: the answer is false. It comes back as soon as its object is near the mesh.
  bool IsOnMesh() const { return m_Agent >= 0; }
  bool SetDestination(Vector3 goal);
  void SetStopped(bool stopped);  // it keeps its path
  bool Warp(Vector3 position);    // to the nearest mesh within 1, or nowhere; drops the path

  Vector3 Destination() const;  // without one its own position
  Vector3 NextPosition() const;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class NavWorld;
  void Update(NavWorld& world);  // before each step

  int m_Agent = -1;  // in the crowd
  bool m_IsStopped = false;
  std::optional<Vector3> m_Destination;
};

}  // namespace engine
