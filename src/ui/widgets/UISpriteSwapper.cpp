/*
 * Switches between exactly two sprites as the button beside it becomes pressable or not; otherwise
 * SwapSprite is left to other callers.
 */
#include "ui/widgets/UISpriteSwapper.h"

#include "ui/core/Clickable.h"

namespace game {

REGISTER(UISpriteSwapper);

void UISpriteSwapper::OnCreate() {
  Ref<Clickable> clickable = Get<Clickable>();
  if (!clickable || sprites.Count() != 2) return;
  clickable->onInteractable.Add(this, [this] { SwapSprite(0); });
  clickable->onUninteractable.Add(this, [this] { SwapSprite(1); });
}

}  // namespace game
