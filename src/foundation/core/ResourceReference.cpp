#include "foundation/core/ResourceReference.h"

namespace game {

REGISTER(ResourcePath);

}  // namespace game
