#pragma once

#include "engine/input/Input.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// The local player's mouse: the left button hits, unless it presses something on the screen; the right one aims where
// the pointer is, the harder the farther that is away.
class MouseControls : public Component {
  DESCRIBED(MouseControls, Component)
  ORDER(-1)  // before the player's input is read

 public:
  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnPointer(const PointerEvent& event);
  void OnKey(Key key, bool isDown);
  Vector2 Aim() const;  // as a stick would be pushed

  VirtualButton m_Hit{"hit"}, m_Aims{"aim"};
  VirtualAxis m_Right{"aim_horizontal"}, m_Ahead{"aim_vertical"};
};

}  // namespace game
