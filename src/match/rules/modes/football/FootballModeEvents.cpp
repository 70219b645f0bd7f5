#include "match/rules/modes/football/FootballModeEvents.h"

namespace game {

REGISTER(FootballModeEvents);

}  // namespace game
