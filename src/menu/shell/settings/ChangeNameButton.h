#pragma once

#include "engine/world/Routine.h"
#include "foundation/prefs/PersistentValue.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class LocalizedText;
struct UserDataModel;

// Shows the player's name, and asks him for another. Whom no guide has asked for his first is asked once, at home.
class ChangeNameButton : public UIButton {
  DESCRIBED(ChangeNameButton, UIButton)

 public:
  static inline const LocalizedKey whatIsYourName = "What is your name?",
                                   useXOrMoreCharacters = "Use {0} or more characters",
                                   thisNameIsNotAllowed = "This name is not allowed";

  static inline const PersistentBool WasAsked{"name_asked"};

  FIELD(nameText, Ref<LocalizedText>);

  // Whatever closes it saves what is typed, if it will do. Without a title it has the usual one.
  static void ChangeNameDialog(const Text& currentName, const Text& popUpTitleText = {});
  static void OnSaveName(const Text& playerName);
  static void OnClosed(const Text& playerName);  // otherwise than by saving

  void UpdateButton(const Shared<UserDataModel>& data);
  void OnClick();

  void OnCreate() override;
  void OnEnabled() override;

 private:
  Routine AskOnce();
};

}  // namespace game
