#pragma once

#include "engine/base/DeviceFault.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class LocalizedText;
class UIButton;

// Tells the player what keeps the game from going on with his device, and how he can help. It is the only thing in a
// world of its own, because hardly anything else may work.
class DeviceTroubleWindow : public Component {
  DESCRIBED(DeviceTroubleWindow, Component)

 public:
  FIELD(titleText, Ref<LocalizedText>);
  FIELD(messageText, Ref<LocalizedText>);
  FIELD(answerButton, Ref<UIButton>);
  FIELD(answerText, Ref<LocalizedText>);
  FIELD(quitButton, Ref<UIButton>);
  Event<> OnAnswered;  // he wants the game to start once more; the world quits after either button

  // None where even its own files are missing. Without a language it speaks the device's.
  static Ref<DeviceTroubleWindow> Open(DeviceTrouble trouble, const Text& language);

  void OnCreate() override;

 private:
  void Show(DeviceTrouble trouble);
};

}  // namespace game
