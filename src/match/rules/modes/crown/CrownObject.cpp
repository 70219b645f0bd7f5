#include "match/rules/modes/crown/CrownObject.h"

namespace game {

REGISTER(CrownObject);

}  // namespace game
