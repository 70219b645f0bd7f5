/*
 * Draws a mesh bent by bones and blend shapes, or bakes that shape into a plain mesh. FindBones()
 * ties the mesh's bones to transforms by name, Pose() makes a matrix for each, and Morphed()
 * supplies the vertices before bones move them. Draw() hands both to the list, while Bake() mixes
 * them itself. Pose and morph live in mutable caches that belong to the mesh they were made for,
 * and are made anew when another takes its place.
 */
#include "engine/graphics/SkinnedMeshRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/MeshRecipe.h"
#include "engine/graphics/Program.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(SkinnedMeshRenderer);

namespace {

// Below the object, whatever else hangs there.
Ref<Transform> FindBone(Transform& root, const Text& name) {
  // The root itself counts, and the first match going down each branch in turn wins.
  if (root.Name() == name) return &root;
  for (Transform* child : root.Children())
    if (Ref<Transform> found = FindBone(*child, name)) return found;
  return {};
}

// A figure comes a few frames late rather than stall the picture. What poses for a photo is asleep, and waited for.
bool IsLate(const MeshRenderer& renderer) {
  // Reads the mesh unasked, so callers check first that there is one.
  return renderer.IsActiveAndEnabled() && !renderer.mesh->Form(Screen::IsCoarse()).Prepare();
}

}  // namespace

SkinnedMeshRenderer::SkinnedMeshRenderer() = default;
SkinnedMeshRenderer::~SkinnedMeshRenderer() = default;

// At once, since others may rename them.
void SkinnedMeshRenderer::OnCreate() { FindBones(); }

void SkinnedMeshRenderer::FindBones() {
  if (!mesh || !bones.IsAbsent()) return;
  Transform* root = rootBone ? rootBone.Get() : GetTransform();
  // A bone that isn't found still adds an empty entry, which keeps both lists in step.
  for (const MeshBone& bone : mesh->bones) bones.Add(FindBone(*root, bone.name));
}

// The matrices that take each bone's vertices from where they rest to where they are.
std::span<const Matrix4> SkinnedMeshRenderer::Pose() const {
  const List<MeshBone>& rest = mesh->bones;
  // The inverse resting matrices depend on the mesh alone, so they are kept until it changes. The
  // pose itself is worked out at each call, into the same memory: a span from an earlier call
  // shows the new values.
  if (m_RestFor != mesh) {
    m_RestFor = mesh;
    m_ToBone.clear();
    for (const MeshBone& bone : rest) m_ToBone.push_back(Matrix4::Pose(bone.position, Euler(bone.rotation)).Inverse());
    // At least one, so that a mesh without bones can follow the object through entry 0.
    m_Pose.resize(std::max<size_t>(m_ToBone.size(), 1));
  }
  Matrix4 own = GetTransform()->WorldMatrix();
  if (rest.IsEmpty()) m_Pose[0] = own;
  for (int i = 0; i < rest.Count(); ++i) {
    const Transform* bone = i < bones.Count() ? bones[i].Get() : nullptr;
    // Vertices of a missing bone stay in their resting place relative to the object.
    m_Pose[size_t(i)] = bone ? bone->WorldMatrix() * m_ToBone[size_t(i)] : own;
  }
  return m_Pose;
}

float SkinnedMeshRenderer::BlendShapeWeight(int index) const {
  return index >= 0 && index < blendShapeWeights.Count() ? blendShapeWeights[index] : 0;
}

void SkinnedMeshRenderer::SetBlendShapeWeight(int index, float weight) {
  if (!mesh || index < 0 || index >= mesh->blendShapes.Count()) throw ArgumentRangeFault("index");
  if (BlendShapeWeight(index) == weight) return;
  if (blendShapeWeights.Count() <= index) blendShapeWeights.Resize(index + 1);
  blendShapeWeights[index] = weight;
  // Makes Morphed() build its mesh again; without this it would go on returning the old shape.
  m_MorphedFor = {};
}

Mesh& SkinnedMeshRenderer::Morphed() const {
  // Also true for an empty list. Then the mesh's own form is used and nothing is copied.
  bool isPlain =
      std::all_of(blendShapeWeights.begin(), blendShapeWeights.end(), [](float weight) { return weight == 0; });
  if (isPlain) return mesh->Form(Screen::IsCoarse());
  if (m_MorphedFor == mesh) return *m_Morphed;
  if (!m_Morphed) m_Morphed = std::make_unique<Mesh>();
  const MeshGeometry& rest = mesh->Geometry();
  MeshGeometry& geometry = m_Morphed->ChangeGeometry();
  geometry.vertices = rest.vertices;
  geometry.slots = rest.slots;
  for (int i = 0; i < std::min(blendShapeWeights.Count(), int(rest.blendShapes.size())); ++i) {
    const auto& moves = rest.blendShapes[size_t(i)];
    // Weights are percentages: 50 moves a vertex half of the way, and several shapes add up.
    for (size_t k = 0; k < moves.size(); ++k) geometry.vertices[k].position += moves[k] * (blendShapeWeights[i] / 100);
  }
  geometry.FitBounds();
  m_MorphedFor = mesh;
  return *m_Morphed;
}

void SkinnedMeshRenderer::Bake(Mesh& into) {
  MeshGeometry& geometry = into.ChangeGeometry();
  geometry.vertices.clear();
  if (!mesh) return geometry.slots.clear();
  FindBones();
  const MeshGeometry& source = Morphed().Geometry();
  geometry.slots = source.slots;
  auto pose = Pose();
  // Takes out position and rotation but not scale, so an object scaled by 2 bakes at twice the
  // size.
  Matrix4 toOwn = Matrix4::Pose(GetTransform()->Position(), GetTransform()->Rotation()).Inverse();
  std::array<Matrix4, 256> bones;
  for (size_t i = 0; i < std::min(pose.size(), bones.size()); ++i) bones[i] = toOwn * pose[i];
  for (MeshVertex vertex : source.vertices) {
    Matrix4 mixed{{}, {}, {}, {}};
    // The first zero weight ends the loop, so used ones must come first. 255 is the whole: weights
    // of 204 and 51 mix two bones at 0.8 and 0.2.
    for (int i = 0; i < 4 && vertex.weights[i]; ++i) {
      const Matrix4& bone = bones[vertex.bones[i]];
      float weight = float(vertex.weights[i]) / 255;
      mixed.x += bone.x * weight, mixed.y += bone.y * weight, mixed.z += bone.z * weight, mixed.w += bone.w * weight;
    }
    vertex.position = mixed.Point(vertex.position);
    vertex.normal = Normalized(mixed.Direction(vertex.normal));
    vertex.hull = Normalized(mixed.Direction(vertex.hull)) * vertex.outline;
    std::fill_n(vertex.bones, 4, 0);
    geometry.vertices.push_back(vertex);
  }
  geometry.FitBounds();
}

Bounds SkinnedMeshRenderer::WorldBounds() const {
  // Without anything to draw yet the bounds shrink to a point at the object.
  if (!mesh || IsLate(*this)) return {GetTransform()->Position(), {}};
  const Transform& around = rootBone ? *rootBone : *GetTransform();
  if (extents != Vector3()) return Moved({center, extents}, around);
  // Limbs reach out of the resting shape.
  Bounds own = mesh->Form(Screen::IsCoarse()).LocalBounds();
  // The box's half diagonal serves in all directions: extents (1, 2, 2) become 3 each way. With a
  // root bone the box is centred on that bone.
  return Moved({rootBone ? Vector3() : own.center, Vector3(Length(own.extents))}, around);
}

void SkinnedMeshRenderer::Draw(DrawList& list) {
  if (!mesh || IsLate(*this)) return;
  // Finds the bones of a mesh that was set after OnCreate().
  FindBones();
  int pose = list.AddBones(Pose());
  Mesh& shown = Morphed();
  // All slots share the one pose added above; those without a material are left out.
  for (int slot = 0; slot < shown.SlotCount(); ++slot)
    if (const Material* material = MaterialAt(slot)) list.AddSkinned(shown, slot, *material, pose);
}

}  // namespace engine
