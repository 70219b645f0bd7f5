/*
 * Registers the friend messages, with the model header included ahead of the registration.
 */
#include "backend/protocol/Friends.h"

#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", AddFriendRequest, AddFriendResponse, RemoveFriendRequest, GetFriendsRequest,
                  GetFriendsResponse)

}  // namespace game::tessel
