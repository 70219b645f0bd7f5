#include "online/records/MissionBucket.h"

namespace game {

REGISTER(MissionGenerator);
REGISTER(MissionBucket);

}  // namespace game
