#include "match/rules/modes/chicken/ChickenModeEvents.h"

namespace game {

REGISTER(ChickenModeEvents);

}  // namespace game
