#pragma once

#include <array>
#include <vector>

#include "engine/graphics/MeshRecipe.h"

namespace engine {

// A part of a recipe that is drawn as it looks from the front, in triangles: a box with `points` as its outline and
// `parts` as its holes, or a sphere without depth.
class CutOut {
 public:
  static bool Is(const MeshPart& part);
  // Its triangles' sides are about `longest` at most, so that it can be curved.
  CutOut(const MeshPart& part, float detail, float longest);

  std::vector<Vector2> points;
  std::vector<std::vector<uint32_t>> rims;  // each runs with the inside on its left
  std::vector<std::array<uint32_t, 3>> triangles;

 private:
  using Edge = std::pair<uint32_t, uint32_t>;

  void AddRim(std::vector<Vector2> outline, bool isHole, float longest);
  void AddInnerPoints(float spacing);
  std::vector<Edge> ShortestEdges(float reach) const;
  void AddTriangles(const std::vector<Edge>& edges);
  bool Contains(Vector2 point) const;

  std::vector<Edge> m_RimEdges;
};

}  // namespace engine
