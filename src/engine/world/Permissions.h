#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// What the player lets the game use, such as the microphone. A request returns at once; he answers later. Here nobody
// has to be asked, but in a driven world the test answers.
class Permissions {
 public:
  static bool Has(const Text& name);
  static void Request(const Text& name);
  static void Set(const Text& name, bool granted);
  static inline PerWorld<Event<Text>> OnRequested;
};

}  // namespace engine
