/*
 * Registers the scenario types and finds the timeline entry that is due.
 */
#include "match/bots/directors/MatchScenarioProvider.h"

namespace game {

REGISTER(MatchObjectiveInfo);
REGISTER(MatchTimelineObjective);
REGISTER(MatchScenario);
REGISTER(MatchScenarioProvider);

// The times must rise, as the first entry ending after the progress is taken: with ends at 0.3 and
// 1, a progress of 0.5 gives index 1.
bool MatchScenario::IncrementObjective(float progress) {
  for (int i = 0; i < timeline.Count(); ++i)
    if (timeline[i].time > progress) return std::exchange(Index, i) != i;
  // Past the last end, Index stays where it was.
  return false;
}

}  // namespace game
