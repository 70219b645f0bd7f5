/*
 * Registers the path follower and the element type of its list.
 */
#include "match/rules/arena/NetworkPathFollower.h"

#include "engine/world/Transform.h"

namespace game {

REGISTER(PathFollowerElement);
REGISTER(NetworkPathFollower);

}  // namespace game
