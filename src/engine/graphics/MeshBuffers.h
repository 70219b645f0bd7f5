#pragma once

#include "engine/graphics/Gpu.h"
#include "engine/graphics/Mesh.h"

namespace engine {

// A mesh as the driver holds it.
class MeshBuffers {
 public:
  MeshBuffers();
  void Fill(const MeshGeometry& geometry);

  struct Slot {
    int first = 0, count = 0;  // indices
    int details = 0;           // the first so many lie on a surface, and have no outline
  };
  uint32_t VertexArray() const { return m_Array; }
  Slot SlotAt(int index) const { return index < int(m_Slots.size()) ? m_Slots[size_t(index)] : Slot(); }

  // The places of what the shaders read.
  enum Place { Position, Normal, Hull, Uv, Color, Bones, Weights, Pose, Extra = Pose };

 private:
  GpuHandle m_Array, m_Vertices, m_Indices;
  std::vector<Slot> m_Slots;
};

}  // namespace engine
