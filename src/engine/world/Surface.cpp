#include "engine/world/Surface.h"

namespace engine {

REGISTER(Surface);

}  // namespace engine
