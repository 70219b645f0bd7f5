/*
 * Registers the described types that make up a room.
 */
#include "models/RoomModel.h"

namespace game {

REGISTER(RoomMember);
REGISTER(RoomMemberGroup);
REGISTER(RoomAssignedMatch);
REGISTER(RoomModel);

}  // namespace game
