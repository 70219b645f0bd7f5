/*
 * Registers the record type that the saved list of team matches is made of.
 */
#include "match/bots/directors/MatchEventsHistory.h"

namespace game {

REGISTER(MatchEventsHistory::FinishedTeamMatchEvent);

}  // namespace game
