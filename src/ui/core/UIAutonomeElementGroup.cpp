#include "ui/core/UIAutonomeElementGroup.h"

namespace game {

REGISTER(UIAutonomeElementGroup);

void UIAutonomeElementGroup::SetState(UIAutonomeElement* element, ElementAction newState) {
  if (newState != ElementAction::Show && newState != ElementAction::Hide) return;
  if (Contains(element) && Switch(*element, newState == ElementAction::Show)) onGroupValueChanged.Raise();
}

bool UIAutonomeElementGroup::Turn(UIAutonomeElement& element, bool on) {
  if (element.IsVisible() == on) return false;
  on ? element.OnShow() : element.OnHide();
  onItemStateChanged.Raise(&element, on ? ElementAction::Show : ElementAction::Hide);
  return true;
}

}  // namespace game
