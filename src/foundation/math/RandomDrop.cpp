/*
 * Registers the base of the weighted draws, and RandomValue.
 */
#include "foundation/math/RandomDrop.h"

#include "foundation/math/RandomValue.h"

namespace game {

REGISTER(RandomDropBase);
REGISTER(RandomValue);

}  // namespace game
