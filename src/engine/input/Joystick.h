#pragma once

#include "engine/base/Described.h"
#include "engine/input/PointerHandlers.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Component.h"

namespace engine {

// A stick on the screen that drives two axes, and a button while it is touched. Its object's place is its centre. One
// without a button also goes with a thumb that lies there when the stick comes, or when the game has let go of it.
class Joystick : public Component, public PointerDownHandler, public DragHandler, public PointerUpHandler {
  DESCRIBED(Joystick, Component)
  ORDER(-1)  // before the player's input is read

 public:
  FIELD(horizontalAxis, Text) = "horizontal";
  FIELD(verticalAxis, Text) = "vertical";
  FIELD(button, Text);          // "aim"; none when empty
  FIELD(radius, float) = 100;   // of a full push, in its own units
  FIELD(knob, Ref<Transform>);  // goes with the finger
  FIELD(settling, float) = 0;   // seconds: a tap that comes sooner was meant for what lay there before the stick

  bool IsSlip(double pressedAt) const;  // such a tap, if it ends now

  Vector2 Push() const { return {m_Horizontal.Value, m_Vertical.Value}; }  // at most 1 long
  bool IsHeld() const { return m_Pointer.has_value(); }

  void OnPointerDown(const PointerData* data) override;
  void OnDrag(const PointerData* data) override;
  void OnPointerUp(const PointerData* data) override;  // without data the game takes it out of his hand

  void OnEnabled() override;
  void OnEachFrame() override;
  void OnDisabled() override;

 private:
  void SetPush(Vector2 push);

  VirtualAxis m_Horizontal, m_Vertical;
  VirtualButton m_Button;
  std::optional<int> m_Pointer;
  double m_ShownAt = 0, m_PressedAt = 0;  // real time
};

}  // namespace engine
