#pragma once

#include "engine/base/Map.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// What the way into a match must know of the menu, which writes it.
struct MenuState {
  static inline PerWorld<bool> IsOpening;                               // it is there, but not yet ready
  static inline PerWorld<Set<Text>> SelectedModes{Set<Text>::Empty()};  // ids; kept from menu to menu
};

}  // namespace game
