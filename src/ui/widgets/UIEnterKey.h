#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Enter presses the button beside or above it, if a finger could, whatever was clicked last.
class UIEnterKey : public Component {
  DESCRIBED(UIEnterKey, Component)

 public:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void OnEnter(bool* isTaken);

  static inline PerWorld<int> s_UsedFrame;  // one press, though that shows the next button
};

}  // namespace game
