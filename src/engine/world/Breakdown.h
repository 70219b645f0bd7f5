#pragma once

#include "engine/base/DeviceFault.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// The end of a game that can't go on, on this device. Whoever runs the world tells the player.
struct Breakdown {
  DeviceTrouble trouble = DeviceTrouble::None;
  Text reason;  // for the log: file and place

  static inline PerWorld<Breakdown> Current;
  static void End(DeviceTrouble trouble, Text reason);  // with this frame; what comes after the first changes nothing
  static void End(const FileFault& fault);
  static void OnDamagedGame(const Text& fault);  // logs it, too
};

}  // namespace engine
