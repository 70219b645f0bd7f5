/*
 * Passes CrownModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/CrownModeEvents.h"

namespace game {

REGISTER(CrownModeEvents);

}  // namespace game
