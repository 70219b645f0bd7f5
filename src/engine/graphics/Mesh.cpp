#include "engine/graphics/Mesh.h"

#include "engine/base/Json.h"
#include "engine/graphics/MeshBuffers.h"
#include "engine/graphics/MeshBuilder.h"

namespace engine {

REGISTER(Mesh);

struct Mesh::Making {};

Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::OnLoaded() {
  if (bonesOf && bones.IsAbsent()) bones = bonesOf->bones;
}

const MeshGeometry& Mesh::Geometry() const {
  if (!m_Geometry) {
    MeshBuilder builder(*this);
    m_Geometry = std::make_unique<MeshGeometry>(builder.Build(parts));
    for (const MeshBlendShape& shape : blendShapes) {
      MeshGeometry full = builder.Build(shape.parts);
      auto& moves = m_Geometry->blendShapes.emplace_back();
      if (full.vertices.size() != m_Geometry->vertices.size()) {
        Log::Error(Name() + ": blend shape \"" + shape.name + "\" isn't built like the mesh.");
        continue;
      }
      for (size_t i = 0; i < full.vertices.size(); ++i)
        moves.push_back(full.vertices[i].position - m_Geometry->vertices[i].position);
    }
  }
  return *m_Geometry;
}

Mesh& Mesh::Form(bool isCoarse) {
  constexpr float kCoarseDetail = 0.45f;
  if (!isCoarse || parts.IsEmpty()) return *this;
  if (!m_Coarse) {
    m_Coarse = std::make_unique<Mesh>();
    m_Coarse->SetName(Name());
    m_Coarse->parts = parts;
    m_Coarse->bones = bones;
    m_Coarse->shade = shade;
    m_Coarse->detail = detail * kCoarseDetail;
  }
  return *m_Coarse;
}

MeshGeometry& Mesh::ChangeGeometry() {
  if (!m_Geometry) m_Geometry = std::make_unique<MeshGeometry>();
  m_IsChanged = true;
  return *m_Geometry;
}

MeshBuffers& Mesh::Buffers() {
  if (!m_Buffers) {
    m_Buffers = std::make_unique<MeshBuffers>();
    m_IsChanged = true;
  }
  if (std::exchange(m_IsChanged, false)) m_Buffers->Fill(Geometry());
  return *m_Buffers;
}

std::vector<Vector3> Mesh::Corners() const {
  std::vector<Vector3> corners;
  for (const auto& slot : Geometry().slots)
    for (uint32_t vertex : slot) corners.push_back(Geometry().vertices[vertex].position);
  return corners;
}

// A recipe can be built again.
void Mesh::Shrink() {
  if (parts.IsEmpty()) return;
  m_Geometry = nullptr;
  m_Buffers = nullptr;
}

}  // namespace engine
