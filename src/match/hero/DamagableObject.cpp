#include "match/hero/DamagableObject.h"

namespace game {

REGISTER(DamagableObject);

}  // namespace game
