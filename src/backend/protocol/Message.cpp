/*
 * Registers the three base classes in the shorter "Tessel.Messaging" space.
 */
#include "backend/protocol/Message.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Messaging", Message, Request, Response)

}  // namespace game::tessel
