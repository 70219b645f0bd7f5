#include "match/rules/modes/race/RaceModeEvents.h"

namespace game {

REGISTER(RaceModeEvents);

}  // namespace game
