#pragma once

#include "engine/base/Registry.h"
#include "engine/base/Text.h"

namespace engine {

// A button of the game, wherever it is pressed: on the screen, by a key, by a test.
struct VirtualButton : Tracked {
  explicit VirtualButton(Text name = "") : Name(std::move(name)) {}

  bool Press();    // false when it is pressed already
  bool Release();  // false when it isn't
  bool Cancel();   // the same, but whoever pressed it doesn't want what a release sets off

  Text Name;
  bool IsPressed = false;
  int LastPressedFrame = -1;
  int LastReleasedFrame = -1;
  int LastCanceledFrame = -1;
};

struct VirtualAxis : Tracked {
  explicit VirtualAxis(Text name = "") : Name(std::move(name)) {}

  Text Name;
  float Value = 0;  // -1 to 1
};

// Reads buttons and axes by name. Several may share one; an unknown one is false or 0.
class VirtualInput {
 public:
  static void Register(VirtualButton* button);
  static void Register(VirtualAxis* axis);
  static void Unregister(VirtualButton* button);
  static void Unregister(VirtualAxis* axis);

  static bool IsPressed(std::string_view name);  // also in the frame of a tap that is over already
  static bool WentDown(std::string_view name);   // in this frame
  static bool WentUp(std::string_view name);
  static bool WasCanceled(std::string_view name);
  static void Release(std::string_view name);  // wherever it is pressed: that takes another press
  static float Axis(std::string_view name);    // the one that is pushed furthest
};

}  // namespace engine
