/*
 * Registers the component; its behaviour stands inline in the class.
 */
#include "engine/graphics/Sky.h"

#include "engine/base/Json.h"

namespace engine {

REGISTER(Sky);

}  // namespace engine
