#pragma once

#include "engine/base/Bounds.h"
#include "engine/base/Color.h"
#include "engine/base/Vector2.h"
#include "engine/world/Surface.h"

namespace engine {

class MeshBuffers;
struct MeshBlendShape;
struct MeshBone;
struct MeshPart;

struct MeshVertex {
  Vector3 position;
  Vector3 normal;
  Vector3 hull;       // outlines grow along it: the mean normal of all vertices in this place
  float outline = 1;  // as much of its width
  Vector2 uv;
  Color32 color{255, 255, 255};  // alpha: how much light reaches it
  uint8_t bones[4] = {};
  uint8_t weights[4] = {255, 0, 0, 0};
};

struct MeshGeometry {
  std::vector<MeshVertex> vertices;
  std::vector<std::vector<uint32_t>> slots;  // triangles for each of the renderer's materials, clockwise from the front
  std::vector<std::vector<Vector3>> blendShapes;  // how far each moves every vertex
  Bounds bounds;

  void Finish();  // hull normals and bounds
  void FitBounds();
};

// A shape made of vertices: built from its recipe at the first need, or filled by code. The same on headless hosts.
//   { "class": "Mesh", "parts": [{ "shape": "Sphere", "size": [1, 1, 1], "color": "#E05D58" }] }
class Mesh : public Surface {
  DESCRIBED(Mesh, Surface)

 public:
  Mesh();
  ~Mesh() override;

  const MeshGeometry& Geometry() const;
  // For code that builds it; the driver gets it with the next picture. Memory is used again.
  MeshGeometry& ChangeGeometry();
  const Bounds& LocalBounds() const { return Geometry().bounds; }
  int SlotCount() const { return int(Geometry().slots.size()); }
  std::vector<Vector3> Corners() const override;

  // Itself, or the same recipe with fewer triangles. What code has built has one form only.
  Mesh& Form(bool isCoarse);
  // Has it built on a worker; true once Geometry() needn't wait.
  bool Prepare();

  MeshBuffers& Buffers();  // only while drawing
  void OnLoaded() override;
  void Shrink() override;

  FIELD(parts, List<MeshPart>);
  FIELD(bones, List<MeshBone>);
  FIELD(bonesOf, Ref<Mesh>);  // absent bones: those of another recipe
  FIELD(blendShapes, List<MeshBlendShape>);
  FIELD(shade, float) = 1;   // how dark its corners are
  FIELD(detail, float) = 1;  // more or fewer triangles

 private:
  struct Making;

  mutable std::unique_ptr<MeshGeometry> m_Geometry;
  mutable std::unique_ptr<Making> m_Making;
  std::unique_ptr<Mesh> m_Coarse;
  std::unique_ptr<MeshBuffers> m_Buffers;
  bool m_IsChanged = false;  // since the driver got it
};

}  // namespace engine
