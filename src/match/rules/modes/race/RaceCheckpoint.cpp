#include "match/rules/modes/race/RaceCheckpoint.h"

namespace game {

REGISTER(RaceCheckpoint);

}  // namespace game
