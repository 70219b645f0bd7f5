/*
 * Gathers the quads and meshes of one view and turns them into batches, each of which takes one
 * call to the driver. Begin empties the list, the adding methods store items with a sort key, and
 * Finish sorts these entries and joins neighbours that can share a call. Keys use the order and
 * distance that SetPlace set last, so it has to be called before the adding. DescribeScenery reads
 * the batches and therefore comes after Finish.
 */
#include "engine/graphics/DrawList.h"

#include "engine/base/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Program.h"
#include "engine/graphics/SpriteAtlas.h"
#include "engine/graphics/Texture.h"
#include "engine/world/Transform.h"

namespace engine {
namespace {

template <class T>
void Append(std::vector<uint32_t>& to, const T& value) {
  // Padding has no fixed content, so equal values could give different words. Floats fail the
  // first test, which is why whole multiples of a Vector4's size pass as well.
  static_assert(std::has_unique_object_representations_v<T> || sizeof(T) % sizeof(Vector4) == 0);
  const size_t size = to.size();
  to.resize(size + sizeof(T) / sizeof(uint32_t));
  std::memcpy(&to[size], static_cast<const void*>(&value), sizeof(T));
}

// False when its textures may get other pixels.
bool AppendMaterial(const Material& material, std::vector<uint32_t>& to) {
  const Shader& shader = *material.shader;
  Append(to, std::array{int(shader.Id()), int(material.KeywordBits())});
  for (const auto& [name, value] : shader.colors) Append(to, material.GetVector(name));
  for (const auto& [name, value] : shader.numbers) Append(to, material.GetVector(name));
  // A missing texture adds nothing and counts as unchanging. The exact type is compared, so a
  // class derived from Texture gives false, and the words added so far stay in `to`.
  return std::ranges::all_of(shader.textures, [&](const Text& name) {
    const Ref<Texture> texture = material.GetTexture(name);
    if (!texture) return true;
    Append(to, material.Tiling(name));
    Append(to, texture->Id());
    const Texture& kind = *texture;
    return typeid(kind) == typeid(Texture);
  });
}

// Of its texture, for a step of 1 in a quad's uv.
Vector2 TexelsOf(const QuadStyle& style) {
  const Ref<Texture> texture = style.texture ? style.texture : style.material->MainTexture();
  return texture ? texture->Size() * style.material->GetTextureScale(kMainTexture) : Vector2();
}

}  // namespace

View View::Of(const Camera& camera) {
  View view;
  const Transform& place = *camera.GetTransform();
  view.camera = &camera;
  view.toClip = camera.Projection() * camera.ViewMatrix();
  view.eye = place.Position();
  view.right = place.Right(), view.up = place.Up(), view.forward = place.Forward();
  view.width = camera.PixelWidth(), view.height = camera.PixelHeight();
  view.pixel = 2 * camera.Slope() / float(view.height);
  return view;
}

View View::OfScreen(int width, int height) {
  View view;
  // Columns of a matrix that takes pixels to -1 to 1: at a width of 800, x = 0 becomes -1, 400
  // becomes 0 and 800 becomes 1. Every depth becomes 0.
  view.toClip = {{2 / float(width), 0, 0, 0}, {0, 2 / float(height), 0, 0}, {0, 0, 0, 0}, {-1, -1, 0, 1}};
  view.width = width, view.height = height;
  return view;
}

// By its surrounding ball. What has no place, as after a division by zero, isn't seen: nothing could sort it.
bool View::Sees(const Bounds& bounds) const {
  if (!camera) return true;
  Vector3 way = bounds.center - eye;
  float radius = Length(bounds.extents), away = Dot(way, forward);
  // Written as a negated condition because comparisons with NaN are false: such a place ends here
  // as not seen.
  if (!(away >= -radius && away <= camera->farPlane + radius)) return false;
  float high = pixel * float(height) / 2, wide = pixel * float(width) / 2;
  auto isOutside = [&](float side, float slope) {
    // The distance to a side plane, with its division by the root multiplied out. For a slope of
    // 0.75 the root is 1.25: a ball of radius 2 that is 8 away and 9 aside gives 9 - 6 = 3, more
    // than 2.5, and is outside.
    return (std::abs(side) - away * slope) > radius * std::sqrt(1 + slope * slope);
  };
  return !isOutside(Dot(way, up), high) && !isOutside(Dot(way, right), wide);
}

// The matrix is stored by columns, so each row gathers one component of all four. The fourth row
// is dropped.
DrawList::Pose::Pose(const Matrix4& m)
    : rows{{m.x.x, m.y.x, m.z.x, m.w.x}, {m.x.y, m.y.y, m.z.y, m.w.y}, {m.x.z, m.y.z, m.z.z, m.w.z}} {}

// The batches of the last Finish remain, but their pointers into the items no longer hold from
// here on.
void DrawList::Begin(const View& view) {
  m_View = view;
  m_Frame = {};
  m_Order = 0;
  m_Distance = 0, m_Radius = 0;
  m_Meshes.clear();
  m_Poses.clear();
  m_Bones.clear();
  m_Quads.clear();
  m_Vertices.clear();
  m_Entries.clear();
}

bool DrawList::IsPaint(const Shader& shader) {
  return shader.queue == DrawQueue::Scenery && shader.blend != Blend::Opaque;
}

// Solid things lie together by material and mesh, see-through ones by order and from the back to the front.
uint64_t DrawList::KeyOf(const Material& material, int meshId) const {
  DrawQueue queue = material.shader->queue;
  const bool isPaint = IsPaint(*material.shader);
  // The top byte puts the queue first, and paint directly after the solid things of its own queue.
  // SortSolids and DescribeScenery rely on this order.
  uint64_t key = uint64_t(int(queue) * 2 + isPaint) << 56;
  if (queue >= DrawQueue::Transparent || queue == DrawQueue::Decal || isPaint) {
    uint32_t bits;
    float distance = std::max(m_Distance, 0.0f);
    std::memcpy(&bits, &distance, 4);
    // Bits of floats that aren't negative sort like the numbers, and inverting them puts the
    // farthest first: 2 gives 0xBFFFFFFF, 1 gives 0xC07FFFFF. The shift by 2^23 lets negative
    // orders come before positive ones: -1 becomes 0x7FFFFF, 0 becomes 0x800000.
    return key | uint64_t(uint32_t(m_Order + (1 << 23)) & 0xFFFFFF) << 32 | ~bits;
  }
  return key | uint64_t(uint32_t(material.Id()) & 0xFFFFFF) << 32 | uint32_t(meshId);
}

void DrawList::Add(const Material& material, int meshId, int item, bool isQuads) {
  // The running number decides between equal keys, as std::sort alone wouldn't keep their order.
  if (material.shader) m_Entries.push_back({KeyOf(material, meshId), int(m_Entries.size()), item, isQuads});
}

DrawVertex* DrawList::AddQuads(const QuadStyle& wanted, int count) {
  if (wanted.texture) wanted.texture->Raw();  // a photo can't be taken later, between the calls to the driver
  QuadStyle style = wanted;
  // The frame only fills in what the style leaves at its default; a clip or stencil of its own
  // wins.
  if (!style.clip) style.clip = m_Frame.clip;
  if (!style.stencil) style.stencil = m_Frame.stencil;
  if (style.stencilWrite == StencilWrite::Keep) style.stencilWrite = m_Frame.stencilWrite;
  style.isHidden |= m_Frame.isHidden;
  int first = int(m_Vertices.size() / 4);
  // Corners are made even without a material, so that the caller can always write to them. Without
  // an entry they are never drawn.
  m_Vertices.resize(m_Vertices.size() + size_t(count) * 4);
  if (style.material) {
    // What directly follows its like joins it at once.
    bool isNext = !m_Entries.empty() && m_Entries.back().isQuads && m_Quads.back().style == style &&
                  m_Quads.back().first + m_Quads.back().count == first && !m_View.camera;
    if (isNext) {
      m_Quads.back().count += count;
    } else {
      m_Quads.push_back({style, first, count});
      Add(*style.material, 0, int(m_Quads.size()) - 1, true);
    }
  }
  return m_Vertices.data() + size_t(first) * 4;
}

void DrawList::AddMesh(Mesh& mesh, int slot, const Material& material, const Matrix4& pose) {
  // The sign of the determinant: a scale of (-1, 1, 1) makes it negative. Mirroring turns the
  // triangles' winding round, so Finish keeps mirrored and unmirrored meshes in separate batches.
  bool isMirrored = Dot(Cross(Vector3(pose.x), Vector3(pose.y)), Vector3(pose.z)) < 0;
  m_Poses.emplace_back(pose);
  m_Meshes.push_back({&material, &mesh, slot, int(m_Poses.size()) - 1, -1, isMirrored, m_Distance + m_Radius});
  Add(material, mesh.Id(), int(m_Meshes.size()) - 1, false);
}

int DrawList::AddBones(std::span<const Matrix4> bones) {
  size_t first = m_Bones.size();
  for (const Matrix4& bone : bones.first(std::min<size_t>(bones.size(), Program::kMostBones)))
    m_Bones.emplace_back(bone);
  // Each set takes up kMostBones poses, however many were given; those beyond that number were
  // left out above.
  m_Bones.resize(first + Program::kMostBones);
  return int(first);
}

void DrawList::AddSkinned(Mesh& mesh, int slot, const Material& material, int bones) {
  m_Meshes.push_back({&material, &mesh, slot, -1, bones, false, m_Distance + m_Radius});
  Add(material, mesh.Id(), int(m_Meshes.size()) - 1, false);
}

// Interfaces change between pictures and text all the time. A piece may be drawn with earlier ones of its style as long
// as it touches nothing that lies between them.
void DrawList::GroupOverlay() {
  // Keeps the search from growing with the square of the groups: it looks at the last 47 at most.
  constexpr size_t kLookBack = 48;
  m_Groups.clear();
  for (Entry& entry : m_Entries) {
    if (!entry.isQuads) continue;
    const QuadItem& item = m_Quads[size_t(entry.item)];
    Vector2 low(1e9f), high(-1e9f);
    for (int i = item.first * 4; i < (item.first + item.count) * 4; ++i) {
      Vector2 at(m_Vertices[size_t(i)].position);
      low = Min(low, at), high = Max(high, at);
    }
    size_t found = m_Groups.size();
    // Later quads may depend on what the stencil holds, so one that writes to it opens a group of
    // its own, and no search goes back past such a group.
    bool writes = item.style.stencilWrite != StencilWrite::Keep;
    for (size_t i = m_Groups.size(); !writes && i-- > 0 && m_Groups.size() - i < kLookBack;) {
      Group& group = m_Groups[i];
      if (group.style->stencilWrite != StencilWrite::Keep) break;
      // Tested before the overlap, since quads within a group keep their sequence and may cover
      // each other. For picture, text, picture, where the last one doesn't touch the text, both
      // pictures share a key and two calls do instead of three.
      if (*group.style == item.style) {
        found = i;
        break;
      }
      if (low.x < group.high.x && group.low.x < high.x && low.y < group.high.y && group.low.y < high.y) break;
    }
    if (found == m_Groups.size()) m_Groups.push_back({&item.style, low, high});
    Group& group = m_Groups[found];
    group.low = Min(group.low, low), group.high = Max(group.high, high);
    entry.key = found;
  }
}

// Areas that are only touched are transparent, and would cost as much as any others.
bool DrawList::IsSeen(const QuadStyle& style, int quad) const {
  const Blend blend = style.material->shader->blend;
  // A stencil write counts even where no colour shows, and for other blends the alpha isn't asked.
  if (style.stencilWrite != StencilWrite::Keep || (blend != Blend::Alpha && blend != Blend::Additive)) return true;
  return std::ranges::any_of(std::span(m_Vertices).subspan(size_t(quad) * 4, 4),
                             [](const DrawVertex& corner) { return corner.color.a > 0; });
}

float DrawList::Brightness(int quad) const {
  float most = 0;
  for (const DrawVertex& corner : std::span(m_Vertices).subspan(size_t(quad) * 4, 4))
    most = std::max({most, corner.color.r, corner.color.g, corner.color.b});
  return most;
}

// Whether no more of the texture's pixels lie on one of the view than the view allows.
bool DrawList::IsFine(Vector2 texels, int quad) const {
  const std::span<const DrawVertex> corners = std::span(m_Vertices).subspan(size_t(quad) * 4, 4);
  Vector2 places[4];
  for (size_t i = 0; i < 4; ++i) {
    const Vector4 clip = m_View.toClip * Vector4(corners[i].position, 1);
    // A corner at or behind the eye has no place on the screen to measure.
    if (clip.w <= 0) return false;
    places[i] = Vector2(clip.x * float(m_View.width), clip.y * float(m_View.height)) / (2 * clip.w);
  }
  for (size_t i = 0; i < 4; ++i) {
    const size_t next = (i + 1) % 4;
    // Compares each side without dividing, so sides of no length pass. 128 texels over 100 pixels
    // are 1.28 on each: fine up to 1.5, but not up to 1.
    if (Length((corners[next].uv - corners[i].uv) * texels) > Length(places[next] - places[i]) * m_View.fineUpTo)
      return false;
  }
  return true;
}

// From the front to the back, so that few pixels are painted twice. What reaches far, as the ground does, lies behind
// what stands on it.
void DrawList::SortSolids() {
  auto isBefore = [](const Batch& batch) { return batch.material->shader->queue < DrawQueue::Scenery; };
  auto isSolid = [](const Batch& batch) {
    return batch.material->shader->queue == DrawQueue::Scenery && !IsPaint(*batch.material->shader);
  };
  auto from = std::ranges::partition_point(m_Batches, isBefore);
  auto to = std::partition_point(from, m_Batches.end(), isSolid);
  // Ground at a distance of 5 with a radius of 50 ends at 55, and so follows a crate that ends at
  // 11. Quads have an end of 0 and come first.
  std::sort(from, to, [](const Batch& a, const Batch& b) { return a.end != b.end ? a.end < b.end : a.mesh < b.mesh; });
}

void DrawList::Finish() {
  // Has to run before the sorting, because it replaces the quads' keys by the numbers of their
  // groups.
  if (!m_View.camera) GroupOverlay();
  std::sort(m_Entries.begin(), m_Entries.end());
  m_Batches.clear();
  m_BatchPoses.clear();
  m_Indices.clear();
  for (const Entry& entry : m_Entries) {
    Batch* last = m_Batches.empty() ? nullptr : &m_Batches.back();
    if (entry.isQuads) {
      const QuadItem& item = m_Quads[size_t(entry.item)];
      int first = int(m_Indices.size());
      float brightness = 0;
      bool isFine = m_View.fineUpTo > 0;
      const Vector2 texels = isFine ? TexelsOf(item.style) : Vector2();
      for (int quad = item.first; quad < item.first + item.count; ++quad) {
        if (!IsSeen(item.style, quad)) continue;
        brightness = std::max(brightness, Brightness(quad));
        isFine = isFine && IsFine(texels, quad);
        uint32_t a = uint32_t(quad) * 4;
        m_Indices.insert(m_Indices.end(), {a, a + 1, a + 2, a, a + 2, a + 3});
      }
      int count = int(m_Indices.size()) - first;
      if (!count) continue;
      // The last batch's indices end where these begin, so a larger count is enough to take them
      // in. Quads that aren't seen left no indices and don't part their neighbours.
      if (last && last->quads && last->quads->style == item.style) {
        last->count += count;
        last->brightness = std::max(last->brightness, brightness);
        last->isFine &= isFine;
      } else {
        m_Batches.push_back({item.style.material, &item, nullptr, first, count, 0, brightness, isFine});
      }
      continue;
    }
    const MeshItem& item = m_Meshes[size_t(entry.item)];
    // Meshes with bones stay alone, as each has its own set. The others add their poses in the
    // order of the batches, so those of one batch lie together.
    bool joins = last && last->mesh && item.bones < 0 && last->mesh->bones < 0 && last->material == item.material &&
                 last->mesh->mesh == item.mesh && last->mesh->slot == item.slot &&
                 last->mesh->isMirrored == item.isMirrored;
    if (joins)
      ++last->count, last->end = std::min(last->end, item.end);
    else
      m_Batches.push_back({item.material, nullptr, &item, int(m_BatchPoses.size()), 1, item.end});
    if (item.bones < 0) m_BatchPoses.push_back(m_Poses[size_t(item.pose)]);
  }
  // Moves only the batches; their `first` still points to the right poses and indices.
  if (m_View.camera) SortSolids();
}

bool DrawList::DescribeQuads(const Batch& batch, std::vector<uint32_t>& to) const {
  const QuadStyle& style = batch.quads->style;
  if (!style.texture || !SpriteAtlas::Current->Owns(*style.texture) || style.clip || style.stencil) return false;
  // The count goes ahead of the corners, so that the words show where this batch ends.
  Append(to, std::array{int(style.texture->Id()), batch.count});
  for (uint32_t index : std::span(m_Indices).subspan(size_t(batch.first), size_t(batch.count))) {
    const DrawVertex& corner = m_Vertices[index];
    Append(to, Vector4(corner.position, corner.uv.x));
    Append(to, Vector4(corner.color.r, corner.color.g, corner.color.b, corner.color.a));
    Append(to, Vector4(corner.uv.y, corner.extra.x, corner.extra.y, 0));
  }
  return true;
}

bool DrawList::DescribeScenery(std::vector<uint32_t>& to) const {
  for (const Batch& batch : m_Batches) {
    // Batches are ordered by queue, so nothing after this one is scenery either.
    if (batch.material->shader->queue > DrawQueue::Scenery) break;
    if (!AppendMaterial(*batch.material, to)) return false;
    if (batch.quads) {
      if (!DescribeQuads(batch, to)) return false;
      continue;
    }
    // Only the mesh's id is written down, which isn't enough for one that bones move or that has
    // no parts to be built from.
    const bool isMadeByCode = batch.mesh->bones >= 0 || batch.mesh->mesh->parts.IsEmpty();
    if (isMadeByCode) return false;
    const MeshItem& item = *batch.mesh;
    Append(to, std::array{int(item.mesh->Id()), item.slot, int(item.isMirrored), batch.count});
    for (const Pose& pose : std::span(m_BatchPoses).subspan(size_t(batch.first), size_t(batch.count))) Append(to, pose);
  }
  return true;
}

}  // namespace engine
