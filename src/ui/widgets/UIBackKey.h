#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// The back key presses the button beside it, if a finger could: what covers the button takes the key as well.
class UIBackKey : public Component {
  DESCRIBED(UIBackKey, Component)
  ORDER(100)  // whoever else hears the key still finds everything as it was

 public:
  static bool IsTaken();                             // by some button, if it came now
  static bool IsInReach(const Component& ofButton);  // of a finger
  static bool Take();  // for something else that it closes; false if it has closed another

  void OnEachFrame() override;

 private:
  static inline PerWorld<int> s_UsedFrame;  // one step back, though that shows the next button
};

}  // namespace game
