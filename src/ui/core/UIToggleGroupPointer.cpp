/*
 * Moves a marker to the toggle that a group has just switched on and restarts its tweens there. It
 * acts only on the group's item events, so it stays where it is until the first one comes.
 */
#include "ui/core/UIToggleGroupPointer.h"

namespace game {

REGISTER(UIToggleGroupPointer);

void UIToggleGroupPointer::OnCreate() {
  // Read before the marker is moved or gets another parent; OnItemStateChanged puts this value
  // back.
  initialPos = static_cast<UiRect*>(GetTransform())->AnchoredPosition();
  group->onItemStateChanged.Add(this, &UIToggleGroupPointer::OnItemStateChanged);
}

void UIToggleGroupPointer::OnItemStateChanged(UIToggle* toggle, ToggleState state) {
  if (state == ToggleState::Off) {
    // Where several toggles may be on, switching off another one leaves the marker's tweens alone.
    if (selectedToggle == toggle) tweens.Rewind();
    return;
  }
  selectedToggle = toggle;
  if (toggleShouldAdoptThisAsOwnChild) GetTransform()->SetParent(toggle->GetTransform(), false);
  if (preserveAnchoredPosition)
    static_cast<UiRect*>(GetTransform())->SetAnchoredPosition(initialPos);
  else
    GetTransform()->SetPosition(toggle->GetTransform()->Position());
  tweens.Restart();
}

}  // namespace game
