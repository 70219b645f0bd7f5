#pragma once

#include "foundation/prefs/PersistentValue.h"

namespace game {

// How far a new player has been led.
struct FirstSteps {
  static constexpr int FTUE_FINISHED_INDEX = 99;
  static inline const PersistentInt Index{"ftue_index"};
};

}  // namespace game
