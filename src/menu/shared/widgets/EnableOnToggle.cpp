/*
 * Turns a toggle's state into the alpha of a canvas group, 1 or 0.
 */
#include "menu/shared/widgets/EnableOnToggle.h"

#include "engine/canvas/CanvasGroup.h"

namespace game {

REGISTER(EnableOnToggle);

void EnableOnToggle::OnCreate() {
  if (!toggle) toggle = GetInParents<UIToggle>();
  toggle->onStateChanged.Add(this, &EnableOnToggle::Refresh);
  Refresh(toggle->State());
}

void EnableOnToggle::Refresh(ToggleState state) {
  // Reversed flips it: On with reversed gives 0.
  Get<CanvasGroup>()->alpha = (state == ToggleState::On) != reversed ? 1 : 0;
}

}  // namespace game
