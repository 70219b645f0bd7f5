#pragma once

#include <recastnavigation/DetourCrowd.h>

#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"
#include "engine/navigation/NavLink.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavObstacle.h"
#include "engine/navigation/NavPlanner.h"

namespace engine {

// What the classes of this folder share in a world.
class NavWorld {
 public:
  static inline PerWorld<NavWorld> Current;

  void Build(std::unique_ptr<NavGround> ground);
  void Clear();
  NavMesh* Mesh();                            // with all links as they are now; none without ground
  NavMesh* Ground() { return m_Mesh.get(); }  // whose links may have changed since
  void Step();

  void Add(NavLink& link) { m_Links.Add(&link); }
  void Add(NavObstacle& obstacle) { m_Obstacles.Add(&obstacle); }
  void Add(NavPlanner& planner) { m_Planners.Add(&planner); }
  void Remove(NavLink& link);
  void Remove(NavObstacle& obstacle);
  void Remove(NavPlanner& planner);

  // Planners and what they avoid. Only with a mesh.
  dtCrowd& Crowd() { return *m_Crowd; }
  void Join(int& agent, Vector3 point);  // -1 when there are too many

 private:
  void Leave(int& agent);

  Registry<NavLink> m_Links;
  Registry<NavObstacle> m_Obstacles;
  Registry<NavPlanner> m_Planners;
  std::unique_ptr<NavMesh> m_Mesh;
  std::unique_ptr<dtCrowd> m_Crowd;
};

}  // namespace engine
