/*
 * Reads the player's list of friends and adds or removes a friend, each by a request object of its
 * own.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Friends.h"

namespace game::tessel {

class UserFriends : public Module<TesselClient> {
 public:
  using Module::Module;

  CloudRequest<GetFriendsRequest> GetFriends{Manager};
  CloudRequest<AddFriendRequest> AddFriend{Manager};
  CloudRequest<RemoveFriendRequest> RemoveFriend{Manager};
};

}  // namespace game::tessel
