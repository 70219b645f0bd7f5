#include "match/rules/modes/crown/CrownModeEvents.h"

namespace game {

REGISTER(CrownModeEvents);

}  // namespace game
