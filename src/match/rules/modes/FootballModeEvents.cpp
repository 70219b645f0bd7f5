/*
 * Passes FootballModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/FootballModeEvents.h"

namespace game {

REGISTER(FootballModeEvents);

}  // namespace game
