#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/base/FunctionRef.h"
#include "engine/base/Maths.h"

namespace engine {

// Makes triangles of a solid that is known by its distance, as surface nets do: in a grid each cell that the surface
// passes gets one vertex, and each edge that it crosses joins those of the four cells around it.
class SurfaceNet {
 public:
  using Distance = FunctionRef<float(Vector3)>;  // negative inside; it must outlive the net
  using AddVertex = FunctionRef<uint32_t(Vector3 position, Vector3 normal)>;
  using AddTriangle = FunctionRef<void(uint32_t, uint32_t, uint32_t)>;

  SurfaceNet(Vector3 low, Vector3 high, float cell, Distance distance);  // the solid lies between them
  void Build(AddVertex addVertex, AddTriangle addTriangle) const;

  Vector3 Low() const { return m_Low; }  // the grid begins a little before the solid

 private:
  using Node = std::array<int, 3>;  // of the grid; also the cell that begins there

  template <class Visit>
  void ForEachNode(int first, int beforeLast, Visit visit) const;
  size_t IndexOf(Node node) const;
  Vector3 PlaceOf(Node node) const;
  static Node Moved(Node node, int axis, int steps);
  bool IsInside(Node node) const { return m_Field[IndexOf(node)] < 0; }

  std::optional<Vector3> MiddleOfCrossings(Node cell) const;
  Vector3 OntoSurface(Vector3 point) const;
  Vector3 Slope(Vector3 point) const;

  Vector3 m_Low;
  float m_Cell;
  Distance m_Distance;
  Node m_Count;
  std::vector<float> m_Field;  // the distance at each node
};

}  // namespace engine
