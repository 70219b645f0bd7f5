/*
 * Registers the range types so that they can be described.
 */
#include "models/MinMax.h"

namespace game {

REGISTER(MinMaxInt);
REGISTER(MinMaxFloat);
REGISTER(FloatRange);

}  // namespace game
