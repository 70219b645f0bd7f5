/*
 * Registers the spawner type; its behaviour comes from NetworkObjectSpawner<ChickenObject>.
 */
#include "match/rules/modes/chicken/NetworkChickenSpawner.h"

namespace game {

REGISTER(NetworkChickenSpawner);

}  // namespace game
