#pragma once

#include "engine/graphics/MeshRenderer.h"

namespace engine {

// A mesh that follows bones.
class SkinnedMeshRenderer : public MeshRenderer {
  DESCRIBED(SkinnedMeshRenderer, MeshRenderer)

 public:
  SkinnedMeshRenderer();
  ~SkinnedMeshRenderer() override;

  FIELD(rootBone, Ref<Transform>);
  FIELD(bones, List<Ref<Transform>>);  // in the mesh's order; absent: found by name below the root bone as it is made
  FIELD(center, Vector3);              // of its bounds, as seen from the root bone
  FIELD(extents, Vector3);             // zero: the mesh's own, enlarged

  float BlendShapeWeight(int index) const;  // 0 to 100
  void SetBlendShapeWeight(int index, float weight);

  // The present pose as a plain mesh, relative to this object's position and rotation; its world scale is left in.
  void Bake(Mesh& into);

  void OnCreate() override;
  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;

 private:
  void FindBones();
  std::span<const Matrix4> Pose() const;
  Mesh& Morphed() const;  // with its blend shapes

  FIELD(blendShapeWeights, List<float>);
  mutable std::vector<Matrix4> m_ToBone, m_Pose;
  mutable Ref<Mesh> m_RestFor;
  mutable std::unique_ptr<Mesh> m_Morphed;
  mutable Ref<Mesh> m_MorphedFor;
};

}  // namespace engine
