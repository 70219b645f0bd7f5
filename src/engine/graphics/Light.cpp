/*
 * Registers Light; adding to and leaving the active registry happen inline in the class.
 */
#include "engine/graphics/Light.h"

#include "engine/base/Json.h"

namespace engine {

REGISTER(Light);

}  // namespace engine
