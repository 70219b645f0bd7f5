#include "engine/graphics/MeshRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(MeshRenderer);

Bounds MeshRenderer::WorldBounds() const {
  if (!mesh) return {GetTransform()->Position(), {}};
  return Moved(mesh->LocalBounds(), *GetTransform());
}

void MeshRenderer::Draw(DrawList& list) {
  if (!mesh) return;
  for (int slot = 0; slot < mesh->SlotCount(); ++slot)
    if (const Material* material = MaterialAt(slot))
      list.AddMesh(*mesh, slot, *material, GetTransform()->WorldMatrix());
}

}  // namespace engine
