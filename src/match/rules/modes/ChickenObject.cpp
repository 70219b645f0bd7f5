#include "match/rules/modes/ChickenObject.h"

namespace game {

REGISTER(ChickenObject);

}  // namespace game
