#include "match/hero/LiftedByInfo.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"

namespace game {

void LiftedByInfo::SetPickedUpBy(Hero* hero, HandSide side) {
  if (CurrentlyPickedUpBy != hero) {
    currentlyPickedUpBySide = 0;
    CurrendPickUpTimestamp = Clock::Now();
  }
  CurrentlyPickedUpBy = hero;
  currentlyPickedUpBySide |= int(side);
}

void LiftedByInfo::SetDroppedBy(Hero* hero, HandSide side) {
  currentlyPickedUpBySide &= ~int(side);
  if (currentlyPickedUpBySide != 0) return;
  PreviouslyDroppedUpBy = CurrentlyPickedUpBy.Get();
  CurrentlyPickedUpBy = nullptr;
  PrevDroppedTimestamp = Clock::Now();
}

double LiftedByInfo::ElapsedSincePickedUp() const { return Clock::Now() - CurrendPickUpTimestamp; }
double LiftedByInfo::ElapsedSinceDroped() const { return Clock::Now() - PrevDroppedTimestamp; }

}  // namespace game
