#include "engine/graphics/MeshRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(MeshRenderer);

Bounds MeshRenderer::WorldBounds() const {
  if (!mesh) return {GetTransform()->Position(), {}};
  return Moved(mesh->Form(Screen::IsCoarse()).LocalBounds(), *GetTransform());
}

void MeshRenderer::Draw(DrawList& list) {
  if (!mesh) return;
  Mesh& shown = mesh->Form(list.GetView().isCoarse);
  for (int slot = 0; slot < shown.SlotCount(); ++slot)
    if (const Material* material = MaterialAt(slot))
      list.AddMesh(shown, slot, *material, GetTransform()->WorldMatrix());
}

}  // namespace engine
