#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/scene/SceneCallbacks.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class DropDown;
class InputField;
}  // namespace engine

namespace game {

class UIButton;
class UIElement;

// Where the player writes to support. It also asks him to, after a match that he has rated badly.
class SupportWindow : public Component, public ISceneStartListener {
  DESCRIBED(SupportWindow, Component)

 public:
  static inline const LocalizedKey dropdownOptionsLocalized[] = {"General", "Suggestions", "Issues"};
  static inline const LocalizedKey invalidMessage = "Invalid message", messageIsSent = "Message is sent",
                                   askGiveUsFeedback = "#give_us_feedback";

  FIELD(uiElement, Ref<UIElement>);
  FIELD(sectionDropdown, Ref<DropDown>);
  FIELD(emailField, Ref<InputField>);
  FIELD(messageField, Ref<InputField>);
  FIELD(sendButton, Ref<UIButton>);

  void Refresh();
  void OnMenuReady(bool ready);
  void OnEmailValueChanged(const Text& email);
  void OnSendClicked();

  void OnSceneStart() override;

 private:
  void Send(const Text& section, const Text& email, const Text& message);
  void AskForFeedback();

  const PersistentInt lastSentMessage{"last_support_message"};  // its hash
};

}  // namespace game
