/*
 * Registers MissionGenerator and MissionBucket with the REGISTER macro, and nothing more.
 */
#include "missions/MissionBucket.h"

namespace game {

REGISTER(MissionGenerator);
REGISTER(MissionBucket);

}  // namespace game
