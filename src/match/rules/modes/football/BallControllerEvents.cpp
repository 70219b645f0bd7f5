/*
 * Stamps and stores what was done with the ball, tells listeners, and searches that history by
 * type and age.
 */
#include "match/rules/modes/football/BallControllerEvents.h"

#include "engine/world/Clock.h"
#include "foundation/core/Flags.h"

namespace game {

double IFootballEventRecord::TimeElapsed() const { return Clock::Now() - Timestamp; }

void BallControllerEvents::Append(std::shared_ptr<IFootballEventRecord> record) {
  record->Timestamp = Clock::Now();
  History.PushBack(record);
  OnEvent->RaiseGuarded(&controller, record.get());
}

const IFootballEventRecord* BallControllerEvents::GetLastEvent(FootballEventType mask, double maxElapsed) const {
  // Goes from newest to oldest and stops at the first record that is too old, which works because
  // Append stamps them in order.
  for (int i = History.Size(); i-- > 0 && History[i]->TimeElapsed() <= maxElapsed;)
    if (IsFlagSet(History[i]->Type(), mask)) return History[i].get();
  return nullptr;
}

}  // namespace game
