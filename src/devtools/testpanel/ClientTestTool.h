#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace engine {
class CanvasGroup;
class InputField;
}  // namespace engine

namespace game {

class UIAutonomeElement;
class UIButton;

// A tester's panel, hidden until he taps six times in a row. What he types holds at once, an address once he leaves it.
class ClientTestTool : public Component {
  DESCRIBED(ClientTestTool, Component)

 public:
  FIELD(gsConnectInputField, Ref<InputField>);
  FIELD(tesselEndpointField, Ref<InputField>);
  FIELD(selectedHeroField, Ref<InputField>);
  FIELD(localMatchDelay, Ref<InputField>);
  FIELD(gsConnectButton, Ref<UIButton>);
  FIELD(hideButton, Ref<UIButton>);
  FIELD(cleanMemory, Ref<UIButton>);
  FIELD(adInspector, Ref<UIButton>);
  FIELD(panel, Ref<CanvasGroup>);
  FIELD(disabled, bool) = false;
  FIELD(disableDuringGameplay, bool) = true;  // taps count in menus only

  void Show();
  void Hide();
  void ConnectGameServer();
  void OnTesselEndpointChange(const Text& text);  // for the next connection to the backend
  void OnSelectedHeroChanged(const Text& text);
  void OnLocalMatchDelayChanged(const Text& text);  // until the title data come again

  void OnCreate() override;

 private:
  Routine TrackGestures();
  bool IsTapped() const;
  void LetRest();

  Ref<UIAutonomeElement> uiElement;
  double m_DeafUntil = 0;  // game time; the taps that opened it may go on
  bool m_IsTypingEndpoint = false;
};

}  // namespace game
