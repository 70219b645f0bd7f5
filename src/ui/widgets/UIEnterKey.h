#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Enter presses the button beside or above it, if a finger could, and unless the key repeats the last click.
class UIEnterKey : public Component {
  DESCRIBED(UIEnterKey, Component)

 public:
  FIELD(isFirst, bool) = false;  // it comes before the last click, too

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void OnEnter(bool canRepeatClick, bool* isTaken);

  static inline PerWorld<int> s_UsedFrame;  // one press, though that shows the next button
};

}  // namespace game
