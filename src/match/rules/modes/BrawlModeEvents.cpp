/*
 * Passes BrawlModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/BrawlModeEvents.h"

namespace game {

REGISTER(BrawlModeEvents);

}  // namespace game
