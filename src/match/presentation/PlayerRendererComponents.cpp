#include "match/presentation/PlayerRendererComponents.h"

namespace game {

REGISTER(PlayerRendererComponents);

}  // namespace game
