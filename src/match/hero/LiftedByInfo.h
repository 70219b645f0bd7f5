#pragma once

#include <vector>

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"
#include "match/hero/BodyOrgan.h"

namespace game {

class Hero;

// Who carries something or last dropped it; times are game time. Where several have hold of it, the last to come
// counts.
struct LiftedByInfo {
  Ref<Hero> PreviouslyDroppedUpBy, CurrentlyPickedUpBy;
  double CurrendPickUpTimestamp = 0, PrevDroppedTimestamp = 0;

  void SetPickedUpBy(Hero* hero, HandSide side);
  void SetDroppedBy(Hero* hero, HandSide side);
  double ElapsedSincePickedUp() const;
  double ElapsedSinceDroped() const;

 private:
  struct Lifter {
    Ref<Hero> hero;
    int sides = 0;  // hands that hold it
  };
  std::vector<Lifter>::iterator Find(const Hero* hero);

  std::vector<Lifter> m_Lifters;  // as they came
};

}  // namespace game
