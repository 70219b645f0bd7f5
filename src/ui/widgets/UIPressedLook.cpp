/*
 * Notes a press and changes the drawing state while it lasts.
 */
#include "ui/widgets/UIPressedLook.h"

#include "ui/core/Clickable.h"

namespace game {

REGISTER(UIPressedLook);

void UIPressedLook::OnPointerDown(const PointerData*) {
  Ref<Clickable> clickable = Get<Clickable>();
  // Judged once, as the finger comes down; without a Clickable it always sinks.
  m_IsPressed = !clickable || clickable->Interactable();
}

void UIPressedLook::Enter(CanvasState& state) const {
  if (!m_IsPressed) return;
  state.tint *= tint;
  state.shift -= Vector3(GetRect()->WorldMatrix().y) * depth;
}

void UIPressedLook::OnDisabled() {
  // Otherwise it could come back still pressed.
  m_IsPressed = false;
  CanvasPart::OnDisabled();
}

}  // namespace game
