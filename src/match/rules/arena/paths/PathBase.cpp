#include "match/rules/arena/paths/PathBase.h"

namespace game {

REGISTER(PathBase);

}  // namespace game
