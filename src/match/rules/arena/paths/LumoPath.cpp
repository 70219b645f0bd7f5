#include "match/rules/arena/paths/LumoPath.h"

namespace game {

REGISTER(LumoPath);

}  // namespace game
