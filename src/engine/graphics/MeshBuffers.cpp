#include "engine/graphics/MeshBuffers.h"

#include <GLES3/gl3.h>

namespace engine {
namespace {

struct Packed {
  Vector3 position;
  uint32_t normal, hull;
  Vector2 uv;
  Color32 color;
  uint8_t bones[4], weights[4];
};

PerWorld<std::vector<Packed>> s_Packed;  // to be used again

uint32_t Pack(Vector3 way) {
  auto bits = [](float part) { return uint32_t(std::lround(std::clamp(part, -1.0f, 1.0f) * 511)) & 1023; };
  return bits(way.x) | bits(way.y) << 10 | bits(way.z) << 20;
}

GpuHandle MakeBuffer() {
  uint32_t name = 0;
  glGenBuffers(1, &name);
  return {GpuKind::Buffer, name};
}

void Read(int place, int count, uint32_t type, bool isPart, size_t offset) {
  glEnableVertexAttribArray(uint32_t(place));
  glVertexAttribPointer(uint32_t(place), count, type, isPart, sizeof(Packed), reinterpret_cast<const void*>(offset));
}

PerWorld<std::vector<uint32_t>> s_Indices;

// Backwards: recipes name last what lies on top, and what is hidden already needn't be painted.
void AddTriangles(const MeshGeometry& geometry, std::span<const uint32_t> slot, bool withOutline,
                  std::vector<uint32_t>& to) {
  for (size_t end = slot.size() / 3 * 3; end > 0; end -= 3) {
    auto triangle = slot.subspan(end - 3, 3);
    if (std::ranges::any_of(triangle, [&](uint32_t at) { return geometry.vertices[at].outline > 0; }) == withOutline)
      to.insert(to.end(), triangle.begin(), triangle.end());
  }
}

}  // namespace

MeshBuffers::MeshBuffers() {
  uint32_t name = 0;
  glGenVertexArrays(1, &name);
  m_Array = {GpuKind::VertexArray, name};
  m_Vertices = MakeBuffer();
  m_Indices = MakeBuffer();
  glBindVertexArray(m_Array);
  glBindBuffer(GL_ARRAY_BUFFER, m_Vertices);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_Indices);
  Read(Position, 3, GL_FLOAT, false, offsetof(Packed, position));
  Read(Normal, 4, GL_INT_2_10_10_10_REV, true, offsetof(Packed, normal));
  Read(Hull, 4, GL_INT_2_10_10_10_REV, true, offsetof(Packed, hull));
  Read(Uv, 2, GL_FLOAT, false, offsetof(Packed, uv));
  Read(Color, 4, GL_UNSIGNED_BYTE, true, offsetof(Packed, color));
  Read(Bones, 4, GL_UNSIGNED_BYTE, false, offsetof(Packed, bones));
  Read(Weights, 4, GL_UNSIGNED_BYTE, true, offsetof(Packed, weights));
  for (uint32_t row = 0; row < 3; ++row) glVertexAttribDivisor(Pose + row, 1);
}

void MeshBuffers::Fill(const MeshGeometry& geometry) {
  std::vector<Packed>& vertices = *s_Packed;
  vertices.clear();
  for (const MeshVertex& from : geometry.vertices) {
    Packed to{from.position, Pack(from.normal), Pack(from.hull), from.uv, from.color, {}, {}};
    std::copy_n(from.bones, 4, to.bones);
    std::copy_n(from.weights, 4, to.weights);
    vertices.push_back(to);
  }
  m_Slots.clear();
  std::vector<uint32_t>& indices = *s_Indices;
  indices.clear();
  for (const auto& slot : geometry.slots) {
    int first = int(indices.size());
    AddTriangles(geometry, slot, false, indices);
    m_Slots.push_back({first, int(slot.size()), int(indices.size()) - first});
    AddTriangles(geometry, slot, true, indices);
  }
  glBindVertexArray(m_Array);
  glBindBuffer(GL_ARRAY_BUFFER, m_Vertices);
  glBufferData(GL_ARRAY_BUFFER, long(vertices.size() * sizeof(Packed)), vertices.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, long(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
}

}  // namespace engine
