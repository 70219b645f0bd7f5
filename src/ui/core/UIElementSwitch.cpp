/*
 * Notes the index of whichever element last raised its show events, and shows that one on a button
 * click.
 */
#include "ui/core/UIElementSwitch.h"

#include "ui/core/UIButtonBase.h"

namespace game {

REGISTER(UIElementSwitch);

void UIElementSwitch::OnCreate() {
  for (int i = 0; i < elements.Count(); ++i) elements[i]->onShowKadraEvents.Add(this, [this, i] { selectedIdx = i; });
  for (const Ref<UIButtonBase>& button : showButtons) button->onClickKadraEvent.Add(this, &UIElementSwitch::Show);
}

// A negative index means the first element.
void UIElementSwitch::Show() { elements[std::max(selectedIdx, 0)]->Show(); }

}  // namespace game
