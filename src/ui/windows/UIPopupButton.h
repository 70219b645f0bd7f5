#pragma once

#include "ui/core/UIButton.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/IPopUpWindow.h"

namespace game {

enum class ButtonStyle { Default, Yellow, Green, Red };
ENUM_NAMES(ButtonStyle, Default, Yellow, Green, Red)

// A pop-up copies one for each answer that it offers.
class UIPopupButtonBase : public UIAutonomeButton {
  DESCRIBED(UIPopupButtonBase, UIAutonomeButton)

 public:
  FIELD(style, ButtonStyle) = ButtonStyle::Default;
  FIELD(labelText, Ref<LocalizedText>);
  FIELD(widest, float) = 0;  // up to this it grows with its words

  virtual void Initialize(const Ref<IPopUpWindow>& window);
  virtual void Generate(const Text& textKey, const Callback<>& action, bool closesPopUp);  // a key, or a plain text
  void FitWords();
  void OnClick();
  void CleanAll();
  void CleanActions() { onClickAction = {}; }
  bool OnlyCloses() const { return closeOnClicked && !onClickAction.CanRun(); }

 private:
  Ref<IPopUpWindow> popUpWindow;
  bool closeOnClicked = false;
  Callback<> onClickAction;
};

class UIPopupButton : public UIPopupButtonBase {
  DESCRIBED(UIPopupButton, UIPopupButtonBase)
};

}  // namespace game
