/*
 * Registers the type by which a hero's effects are looked up.
 */
#include "match/presentation/PlayerParticles.h"

namespace game {

REGISTER(PlayerParticles);

}  // namespace game
