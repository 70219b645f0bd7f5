/*
 * Passes ChickenModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/ChickenModeEvents.h"

namespace game {

REGISTER(ChickenModeEvents);

}  // namespace game
