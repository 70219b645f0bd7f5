#pragma once

#include "engine/canvas/Graphic.h"
#include "engine/input/PointerHandlers.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/Engine.h"

namespace game {

// A button under the player's thumb. It presses a virtual button, which is all that the match hears of it.
class DigitalButton : public Component, public PointerDownHandler, public PointerUpHandler {
  DESCRIBED(DigitalButton, Component)

 public:
  FIELD(isToggle, bool) = false;  // each touch flips it
  FIELD(button, Text);            // "jump"
  FIELD(normalColor, Color) = Color(1, 1, 1, 0.4f);
  FIELD(pressedColor, Color) = Color::White();
  FIELD(onPressed, WiredEvent);
  FIELD(onReleased, WiredEvent);
  FIELD(graphic, Ref<Graphic>);  // its own object's, unless content names one

  std::optional<engine::VirtualButton> VirtualButton;  // from its first enabling on

  bool IsPressed() const { return VirtualButton && VirtualButton->IsPressed; }
  virtual bool Press();  // whether that changed anything
  virtual bool Release();

  void OnPointerDown(const PointerData* data) override;
  void OnPointerUp(const PointerData* data) override;
  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace game
