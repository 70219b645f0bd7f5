#include "engine/canvas/LayoutElement.h"

namespace engine {

REGISTER(LayoutElement);

}  // namespace engine
