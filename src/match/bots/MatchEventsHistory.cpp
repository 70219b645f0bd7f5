/*
 * Registers the FinishedTeamMatchEvent type nested in MatchEventsHistory through the REGISTER
 * macro.
 */
#include "match/bots/MatchEventsHistory.h"

namespace game {

REGISTER(MatchEventsHistory::FinishedTeamMatchEvent);

}  // namespace game
