#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

class Clipboard {
 public:
  static Text Get();  // asked for anew each time, since other programs fill it, too
  static void Set(const Text& text);

  static inline PerWorld<std::function<Text()>> OfWindow;  // without one it has what the game has set
  static inline PerWorld<Event<Text>> OnSet;               // the window passes it on
};

}  // namespace engine
