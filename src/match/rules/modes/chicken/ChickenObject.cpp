#include "match/rules/modes/chicken/ChickenObject.h"

namespace game {

REGISTER(ChickenObject);

}  // namespace game
