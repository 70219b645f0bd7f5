/*
 * Sets one material, or none, on a list of graphics, by hand or as a button becomes clickable or
 * not.
 */
#include "ui/widgets/UIMaterialSwapper.h"

#include "ui/core/Clickable.h"

namespace game {

REGISTER(UIMaterialSwapper);
REGISTER(UIUnclickableMaterialSwapper);

void UIMaterialSwapper::SwapMaterial(int idx) {
  for (const Ref<Graphic>& graphic : swapGraphics) graphic->material = idx < 0 ? Ref<Material>() : materials[idx];
}

void UIUnclickableMaterialSwapper::OnCreate() {
  Ref<Clickable> clickable = Get<Clickable>();
  clickable->onInteractable.Add(this, [this] { SwapMaterial(-1); });
  clickable->onUninteractable.Add(this, [this] { SwapMaterial(0); });
  // The handlers wait for a change, so the state at creation is applied here.
  SwapMaterial(clickable->Interactable() ? -1 : 0);
}

}  // namespace game
