/*
 * Registers the spawner type; its behaviour comes from NetworkObjectSpawner<CrownObject>.
 */
#include "match/rules/modes/crown/NetworkCrownSpawner.h"

namespace game {

REGISTER(NetworkCrownSpawner);

}  // namespace game
