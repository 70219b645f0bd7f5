#pragma once

#include "engine/base/Vector2.h"

namespace engine {

// What a pressed place hears of the pointer. Handlers accept none: code presses and releases, too.
struct PointerData {
  int id = 0;
  bool isPrimary = true;
  Vector2 position;  // in pixels from the lower left
  Vector2 pressPosition;
};

}  // namespace engine
