/*
 * Registers PracticeModeEvents, whose behaviour comes from its base alone.
 */
#include "match/rules/modes/practice/PracticeModeEvents.h"

namespace game {

REGISTER(PracticeModeEvents);

}  // namespace game
