/*
 * Registers the type by which a hero's drawn body is looked up.
 */
#include "match/presentation/PlayerSkinnedMesh.h"

namespace game {

REGISTER(PlayerSkinnedMesh);

}  // namespace game
