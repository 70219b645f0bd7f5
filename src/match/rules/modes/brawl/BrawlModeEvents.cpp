/*
 * Passes BrawlModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/brawl/BrawlModeEvents.h"

namespace game {

REGISTER(BrawlModeEvents);

}  // namespace game
