#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

// How far a new player has been led.
struct FirstSteps {
  static constexpr int kFirstMatch = 5, FTUE_FINISHED_INDEX = 99;
  static inline const PersistentInt Index{"ftue_index"};
  static inline const PersistentBool IsTutorialFinished{"tutorial_finished"};
  static inline PerWorld<Ref<Tracked>> Guide;          // through the menu; none for whom nobody leads
  static inline PerWorld<Ref<Tracked>> TutorialMatch;  // its manager names itself here

  // He has still to get his hero, to learn the ropes or to say his name.
  static bool IsArriving() { return *Guide && Index < kFirstMatch; }
};

}  // namespace game
