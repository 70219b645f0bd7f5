/*
 * Passes BrawlPointObject to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/BrawlPointObject.h"

namespace game {

REGISTER(BrawlPointObject);

}  // namespace game
