#include "match/presentation/visuals/LocalPlayerMeshProperties.h"

namespace game {

REGISTER(LocalPlayerMeshProperties);

}  // namespace game
