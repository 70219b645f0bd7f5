/*
 * Hands a shared mesh to the draw list slot by slot and supplies its bounds for culling, with a
 * usual material by default.
 */
#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

class MeshRenderer : public Renderer {
  DESCRIBED(MeshRenderer, Renderer)

 public:
  FIELD(mesh, Ref<Mesh>);

  void OnEnabled() override;
  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;

 protected:
  Ref<Material> DefaultMaterial() const override { return Usual("Materials/Default"); }
};

}  // namespace engine
