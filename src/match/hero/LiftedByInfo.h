#pragma once

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"
#include "match/hero/BodyOrgan.h"

namespace game {

class Hero;

// Who carries something or last dropped it; times are game time.
struct LiftedByInfo {
  Ref<Hero> PreviouslyDroppedUpBy, CurrentlyPickedUpBy;
  double CurrendPickUpTimestamp = 0, PrevDroppedTimestamp = 0;

  void SetPickedUpBy(Hero* hero, HandSide side);
  void SetDroppedBy(Hero* hero, HandSide side);
  double ElapsedSincePickedUp() const;
  double ElapsedSinceDroped() const;

 private:
  int currentlyPickedUpBySide = 0;  // hands that hold it
};

}  // namespace game
