/*
 * Passes PracticeModeEvents to REGISTER; nothing else happens in this unit.
 */
#include "match/rules/modes/PracticeModeEvents.h"

namespace game {

REGISTER(PracticeModeEvents);

}  // namespace game
