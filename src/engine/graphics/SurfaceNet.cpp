/*
 * Samples a distance function on a grid and builds triangles where its sign changes. The
 * constructor fills the field once; Build then makes one vertex for each cell that the surface
 * passes, and afterwards two triangles for each grid edge that it crosses. The distance function
 * is called again in Build, to pull vertices onto the surface and to find their normals.
 */
#include "engine/graphics/SurfaceNet.h"

namespace engine {

SurfaceNet::SurfaceNet(Vector3 low, Vector3 high, float cell, Distance distance)
    : m_Low(low - Vector3(cell * 1.5f)), m_Cell(cell), m_Distance(distance) {
  // Four more nodes leave about 1.5 cells free on both sides: a solid 10 cells wide gets 14 nodes,
  // thus 13 cells. Beyond 156 cells the cap holds, and the grid ends early.
  for (int i = 0; i < 3; ++i) m_Count[size_t(i)] = std::clamp(int((high - low)[i] / cell) + 4, 4, 160);
  // The index just past the last node is the number of nodes.
  m_Field.resize(IndexOf({0, 0, m_Count[2]}));
  ForEachNode(0, 0, [&](Node node) { m_Field[IndexOf(node)] = distance(PlaceOf(node)); });
}

void SurfaceNet::Build(AddVertex addVertex, AddTriangle addTriangle) const {
  // Cells without a vertex keep 0, which is never read: a crossed edge is part of all four cells
  // around it, so each of them has one.
  std::vector<uint32_t> vertices(m_Field.size());  // of each cell that has one
  ForEachNode(0, 1, [&](Node cell) {
    std::optional<Vector3> middle = MiddleOfCrossings(cell);
    if (!middle) return;
    Vector3 position = OntoSurface(*middle);
    vertices[IndexOf(cell)] = addVertex(position, Slope(position));
  });
  // Begins at 1, since the cells around an edge reach one step back, and comes after the loop
  // above because it needs their vertices.
  ForEachNode(1, 1, [&](Node node) {
    for (int axis = 0; axis < 3; ++axis) {
      if (IsInside(node) == IsInside(Moved(node, axis, 1))) continue;
      Node left = Moved(node, (axis + 1) % 3, -1), below = Moved(node, (axis + 2) % 3, -1);
      uint32_t first = vertices[IndexOf(node)];
      uint32_t opposite = vertices[IndexOf(Moved(left, (axis + 2) % 3, -1))];
      addTriangle(first, vertices[IndexOf(left)], opposite);
      addTriangle(first, opposite, vertices[IndexOf(below)]);
    }
  });
}

// ---- The grid

template <class Visit>
void SurfaceNet::ForEachNode(int first, int beforeLast, Visit visit) const {
  for (int z = first; z < m_Count[2] - beforeLast; ++z)
    for (int y = first; y < m_Count[1] - beforeLast; ++y)
      for (int x = first; x < m_Count[0] - beforeLast; ++x) visit(Node{x, y, z});
}

size_t SurfaceNet::IndexOf(Node node) const {
  return (size_t(node[2]) * size_t(m_Count[1]) + size_t(node[1])) * size_t(m_Count[0]) + size_t(node[0]);
}

Vector3 SurfaceNet::PlaceOf(Node node) const {
  return m_Low + Vector3(float(node[0]), float(node[1]), float(node[2])) * m_Cell;
}

SurfaceNet::Node SurfaceNet::Moved(Node node, int axis, int steps) {
  node[size_t(axis)] += steps;
  return node;
}

// ---- The surface

std::optional<Vector3> SurfaceNet::MiddleOfCrossings(Node cell) const {
  Vector3 sum;
  int crossings = 0;
  for (int corner = 0; corner < 8; ++corner)
    for (int axis = 0; axis < 3; ++axis) {
      // Each edge once, from its lower end: 8 corners by 3 axes, less the half that would leave
      // the cell, makes 12.
      if (corner >> axis & 1) continue;
      Node from = {cell[0] + (corner & 1), cell[1] + (corner >> 1 & 1), cell[2] + (corner >> 2)};
      float a = m_Field[IndexOf(from)], b = m_Field[IndexOf(Moved(from, axis, 1))];
      if ((a < 0) == (b < 0)) continue;
      Vector3 crossing = PlaceOf(from);
      // Where the distance would be zero if it ran straight: from -1 to 3, a quarter of the way.
      // The signs differ, so a - b isn't zero.
      crossing[axis] += m_Cell * a / (a - b);
      sum += crossing;
      ++crossings;
    }
  if (!crossings) return {};
  return sum / float(crossings);
}

Vector3 SurfaceNet::OntoSurface(Vector3 point) const {
  // Steps along the slope by the distance that is left. The limit of half a cell for each step
  // keeps a vertex near its cell where the distance is only roughly right.
  for (int i = 0; i < 3; ++i) point -= Slope(point) * std::clamp(m_Distance(point), -m_Cell / 2, m_Cell / 2);
  return point;
}

Vector3 SurfaceNet::Slope(Vector3 point) const {
  float near = m_Cell * 0.1f;
  // The difference across the point in each direction; its scale doesn't matter, as the result is
  // normalized.
  auto rise = [&](Vector3 way) { return m_Distance(point + way) - m_Distance(point - way); };
  return Normalized(Vector3(rise({near, 0, 0}), rise({0, near, 0}), rise({0, 0, near})));
}

}  // namespace engine
