#include "match/rules/modes/RaceModeEvents.h"

namespace game {

REGISTER(RaceModeEvents);

}  // namespace game
