/*
 * Carries out a toggle's wish to switch as far as the group's rules allow. SetState drops
 * strangers and repeated states, the base's Switch settles who goes off, and Turn applies each
 * change and reports the real ones.
 */
#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(UIToggleGroup);

void UIToggleGroup::SetState(UIToggle* toggle, ToggleState newState) {
  if (!Contains(toggle) || toggle->State() == newState) return;
  Switch(*toggle, newState == ToggleState::On);
  onGroupValueChanged.Raise();  // also when the last one stays on
}

// Going from A to B, listeners hear A's Off before B's On, because Switch turns the others off
// first.
bool UIToggleGroup::Turn(UIToggle& toggle, bool on) {
  ToggleState state = on ? ToggleState::On : ToggleState::Off;
  if (!toggle.ApplyState(state, false)) return false;
  onItemStateChanged.Raise(&toggle, state);
  return true;
}

}  // namespace game
