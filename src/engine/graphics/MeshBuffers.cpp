/*
 * Packs a mesh's vertices and sorts its triangles for the driver. The constructor makes the
 * buffers and describes their layout once; Fill then replaces their contents as often as the mesh
 * changes. Both only queue GL calls on the GPU thread, so what those calls use is captured by
 * value or lies in memory taken from GpuThread. Slots are worked out at once, on the calling side.
 */
#include "engine/graphics/MeshBuffers.h"

#include <GLES3/gl3.h>

#include "engine/graphics/GpuThread.h"

namespace engine {
namespace {

// The layout that Read describes to the driver through offsetof; a field added here needs its own
// Read.
struct Packed {
  Vector3 position;
  uint32_t normal, hull;
  Vector2 uv;
  Color32 color;
  uint8_t bones[4], weights[4];
};

// Three signed parts of 10 bits each, with the top two bits left at 0. 1 becomes 511, and -1
// becomes -511, which is 513 once masked.
uint32_t Pack(Vector3 way) {
  auto bits = [](float part) { return uint32_t(std::lround(std::clamp(part, -1.0f, 1.0f) * 511)) & 1023; };
  return bits(way.x) | bits(way.y) << 10 | bits(way.z) << 20;
}

void Read(int place, int count, uint32_t type, bool isPart, size_t offset) {
  glEnableVertexAttribArray(uint32_t(place));
  glVertexAttribPointer(uint32_t(place), count, type, isPart, sizeof(Packed), reinterpret_cast<const void*>(offset));
}

// Scratch space that is used again by each Fill in this world.
PerWorld<std::vector<uint32_t>> s_Indices;

// Backwards: recipes name last what lies on top, and what is hidden already needn't be painted.
void AddTriangles(const MeshGeometry& geometry, std::span<const uint32_t> slot, bool withOutline,
                  std::vector<uint32_t>& to) {
  for (size_t end = slot.size() / 3 * 3; end > 0; end -= 3) {
    auto triangle = slot.subspan(end - 3, 3);
    // One corner with an outline is enough to count the triangle among those that have one.
    if (std::ranges::any_of(triangle, [&](uint32_t at) { return geometry.vertices[at].outline > 0; }) == withOutline)
      to.insert(to.end(), triangle.begin(), triangle.end());
  }
}

}  // namespace

MeshBuffers::MeshBuffers()
    : m_Array(GpuThread::New(GpuKind::VertexArray)),
      m_Vertices(GpuThread::New(GpuKind::Buffer)),
      m_Indices(GpuThread::New(GpuKind::Buffer)) {
  GpuThread::Add([array = uint32_t(m_Array), vertices = uint32_t(m_Vertices), indices = uint32_t(m_Indices)] {
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    // The vertex array remembers this binding, so Fill needs to bind only the array to reach the
    // index buffer.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    Read(Position, 3, GL_FLOAT, false, offsetof(Packed, position));
    Read(Normal, 4, GL_INT_2_10_10_10_REV, true, offsetof(Packed, normal));
    Read(Hull, 4, GL_INT_2_10_10_10_REV, true, offsetof(Packed, hull));
    Read(Uv, 2, GL_FLOAT, false, offsetof(Packed, uv));
    Read(Color, 4, GL_UNSIGNED_BYTE, true, offsetof(Packed, color));
    Read(Bones, 4, GL_UNSIGNED_BYTE, false, offsetof(Packed, bones));
    Read(Weights, 4, GL_UNSIGNED_BYTE, true, offsetof(Packed, weights));
    // The three rows of the pose advance once for each instance instead of for each vertex.
    for (uint32_t row = 0; row < 3; ++row) glVertexAttribDivisor(Pose + row, 1);
  });
}

void MeshBuffers::Fill(const MeshGeometry& geometry) {
  std::span<Packed> vertices = GpuThread::Room<Packed>(geometry.vertices.size());
  std::ranges::transform(geometry.vertices, vertices.begin(), [](const MeshVertex& from) {
    Packed to{from.position, Pack(from.normal), Pack(from.hull), from.uv, from.color, {}, {}};
    std::copy_n(from.bones, 4, to.bones);
    std::copy_n(from.weights, 4, to.weights);
    return to;
  });
  m_Slots.clear();
  std::vector<uint32_t>& indices = *s_Indices;
  indices.clear();
  for (const auto& slot : geometry.slots) {
    int first = int(indices.size());
    AddTriangles(geometry, slot, false, indices);
    // Taken between the two passes: of 10 triangles, 2 without outline, count is 30 and details is
    // 6.
    m_Slots.push_back({first, int(slot.size()), int(indices.size()) - first});
    AddTriangles(geometry, slot, true, indices);
  }
  // The indices are copied because the next Fill clears the scratch list, perhaps before this
  // runs.
  GpuThread::Add([array = uint32_t(m_Array), buffer = uint32_t(m_Vertices), vertices, count = indices.size(),
                  indices = GpuThread::Copy(indices.data(), indices.size())] {
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, long(vertices.size_bytes()), vertices.data(), GL_STATIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, long(count * sizeof(uint32_t)), indices, GL_STATIC_DRAW);
  });
}

}  // namespace engine
