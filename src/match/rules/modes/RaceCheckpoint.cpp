#include "match/rules/modes/RaceCheckpoint.h"

namespace game {

REGISTER(RaceCheckpoint);

}  // namespace game
