#pragma once

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include "engine/navigation/NavGround.h"
#include "engine/navigation/NavPath.h"

namespace engine {

// The ground of one scene as connected polygons, with links between places that no walk connects.
class NavMesh {
 public:
  explicit NavMesh(std::unique_ptr<NavGround> ground);

  struct Place {
    Vector3 point;
    dtPolyRef polygon = 0;
    explicit operator bool() const { return polygon != 0; }
  };
  Place Nearest(Vector3 point, float radius) const { return Nearest(point, radius, radius, radius); }
  Place NearestEnd(Vector3 point) const { return Nearest(point, 0.5f, 1.5f, INFINITY); }  // of a path
  void FindPath(const Place& from, Place to, NavPath& path);

  // Both ends lie on the mesh. Returns the link's number; a new one comes with -1. Numbers are never used again: paths
  // may still lead there.
  int LayLink(int number, Vector3 start, Vector3 end);
  void OpenLink(int number, bool isOpen, bool bothWays);
  void Refresh();  // from now on all links are as they were set

  dtNavMesh& Detour() { return m_Mesh; }

 private:
  struct Link {
    Vector3 start, end;
    bool bothWays = true;
    bool isOpen = false;
  };
  Place Nearest(Vector3 point, float sideways, float upAndDown, float distance) const;
  const dtMeshTile& Tile() const { return *m_Mesh.getTile(0); }
  int FindWay(const Place& from, const Place& to);
  Place NearestReachable(const Place& from, Vector3 goal) const;

  std::unique_ptr<NavGround> m_Ground;
  std::vector<Link> m_Links;
  bool m_IsStale = true;  // they have changed by more than being open or not
  dtNavMesh m_Mesh;
  dtNavMeshQuery m_Query;
  dtQueryFilter m_Filter;        // refuses polygons without a flag: closed links
  std::vector<dtPolyRef> m_Way;  // from the last search
};

}  // namespace engine
