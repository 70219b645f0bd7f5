/*
 * Labels an answer button, fits its width to its words and handles its click. The click first
 * tells the pop-up, then closes it if asked to, and runs the action last, so the action can open
 * the same pop-up anew. Initialize has to come before the first click, as it sets the window.
 */
#include "ui/windows/UIPopupButton.h"

#include "engine/canvas/TextGraphic.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(UIPopupButtonBase);
REGISTER(UIPopupButton);

void UIPopupButtonBase::Initialize(const Ref<IPopUpWindow>& window) {
  popUpWindow = window;
  onClickKadraEvent.Add(this, &UIPopupButtonBase::OnClick);
}

void UIPopupButtonBase::Generate(const Text& textKey, const Callback<>& action, bool closesPopUp) {
  labelText->SetTextValue(Localization::Translate(textKey));
  onClickAction = action;
  closeOnClicked = closesPopUp;
  GetObject()->SetActive(true);
  SetInteractable(true);
}

void UIPopupButtonBase::FitWords() {
  Ref<TextGraphic> words = labelText->Get<TextGraphic>();
  Ref<UiRect> rect = Get<UiRect>();
  const float width = rect->Size().x, margins = width - words->GetRect()->Size().x;
  const float wanted = words->PreferredSize(Axis::X) + margins;
  // The button never shrinks here. At width 200 with a label of 160 the margins are 40, so words
  // of 230 want 270: a widest of 250 gives 250, and a widest of 0 leaves 200.
  rect->SetSize(Axis::X, std::clamp(wanted, width, std::max(width, widest)));
}

void UIPopupButtonBase::OnClick() {
  if (!GetObject()->IsActiveInHierarchy()) return;  // another answer, pressed at the same time, has closed the pop-up
  Callback<> action = onClickAction;                // the close may end this button
  popUpWindow->OnClick();
  if (closeOnClicked) {
    SetInteractable(false);
    popUpWindow->Close();
  }
  action();
}

void UIPopupButtonBase::CleanAll() {
  CleanActions();
  labelText->SetTextValue("");
}

}  // namespace game
