/*
 * Gives pop-up tests a fresh set of pop-ups, with helpers that press buttons, read texts and
 * collect answers.
 */
#pragma once

#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIPopup.h"

namespace game {

// The single pop-ups, and what their answers tell.
struct PopupTest : TestWorld {
  Object* popups = Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  // Must follow popups: members are initialised in order, and Main finds the pop-up that the clone
  // brought.
  Ref<UIPopup> popup = UIPopup::Main();
  std::string told;

  Callback<> Tell(const std::string& what) {
    return [this, what] { told += what + " "; };
  }
  template <class T>
  List<Ref<T>> Shown() const {
    return popup->GetAllInChildren<T>(ActiveOnly);
  }
  List<Text> Texts() const {
    List<Text> texts;
    for (const auto& text : Shown<LocalizedText>())
      if (text->Name() == "Text") texts.Add(text->GetTextValue());
    return texts;
  }
  void Click(int index) {
    // The index counts active buttons only.
    Shown<UIPopupButton>()[index]->Press();
    Run(0.2);
  }
};

}  // namespace game
