#include "ui/core/UIButton.h"

namespace game {

REGISTER(UIButton);
REGISTER(UIAutonomeButton);

void UIButton::Press() {
  UIButtonBase::Press();
  if (IsDue(navWaitForAnimations, false)) InvokeAll(onClickNavigation);
}

void UIButton::OnClickAnimationsCompleted() {
  UIButtonBase::OnClickAnimationsCompleted();
  if (IsDue(navWaitForAnimations, true)) InvokeAll(onClickNavigation);
}

}  // namespace game
