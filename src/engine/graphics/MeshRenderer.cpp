#include "engine/graphics/MeshRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(MeshRenderer);

// Workers build the meshes of a scene while the rest of it wakes. Hosts without a picture may never need them.
void MeshRenderer::OnEnabled() {
  Renderer::OnEnabled();
  if (mesh && Window::IsOpen()) mesh->Form(Screen::IsCoarse()).Prepare();
}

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
