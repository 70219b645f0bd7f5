#pragma once

#include <memory>
#include <vector>

#include "engine/base/Vector3.h"

struct rcPolyMesh;
struct rcPolyMeshDetail;

namespace engine {

// Finds where a walker can stand on the solids of a scene.
class NavGround {
 public:
  static constexpr float kCell = 0.15f, kCellHeight = 0.1f;
  static constexpr float kRadius = 0.3f, kHeight = 1.6f, kStep = 0.35f, kSlope = 45;  // the walker

  // The corners of a solid's triangles, three by three. They turn clockwise where it looks.
  using Solid = std::vector<Vector3>;

  explicit NavGround(const std::vector<Solid>& solids);
  NavGround(const NavGround&) = delete;
  ~NavGround();

  bool IsEmpty() const;
  const rcPolyMesh& Polygons() const { return *m_Polygons; }
  const rcPolyMeshDetail& Details() const { return *m_Details; }

 private:
  rcPolyMesh* m_Polygons;
  rcPolyMeshDetail* m_Details;
};

}  // namespace engine
