#include "match/rules/modes/CrownObject.h"

namespace game {

REGISTER(CrownObject);

}  // namespace game
