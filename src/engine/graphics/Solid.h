#pragma once

#include <vector>

#include "engine/base/Bounds.h"
#include "engine/base/Matrix4.h"
#include "engine/graphics/MeshRecipe.h"

namespace engine {

// A part of a recipe as a distance: what clay melts together, and what keeps light away from its neighbours.
class Solid {
 public:
  Solid(const MeshPart& part, const Matrix4& place);

  float Distance(Vector3 point) const;  // negative inside
  Vector3 ToLocal(Vector3 point) const { return m_ToLocal.Point(point); }
  const MeshPart& Part() const { return *m_Part; }
  const Bounds& Around() const { return m_Around; }
  float Thickness() const;  // across, where it is of middling width
  bool IsNear(Vector3 point, float away) const { return Length(point - m_Around.center) < m_Reach + away; }

 private:
  float Local(Vector3 p) const;

  const MeshPart* m_Part;
  Matrix4 m_ToLocal;
  float m_Scale;
  bool m_IsEven;  // the same in all directions
  Bounds m_Around;
  float m_Reach;
  std::vector<Vector2> m_Outline;  // of a lathe
};

// With so little detail, shapes do without what they have at least.
inline bool IsCoarse(float detail) { return detail < 0.4f; }

// So do edges without their rounding, which takes most of a shape's triangles. `half` is from its middle to its side.
inline bool LooksSharpFromAfar(float half, float round) { return round < 0.13f && round < 0.45f * half; }

// The outline that a cylinder, cone or lathe turns around its axis, its corners rounded.
std::vector<Vector2> LatheOutline(const MeshPart& part, float detail);

}  // namespace engine
