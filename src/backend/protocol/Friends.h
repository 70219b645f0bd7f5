/*
 * Messages for adding, removing and listing friends. None of them has a field for the player who
 * asks; a request carries at most the friend's id.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

namespace game {

// Belongs to game, so it is declared before tessel opens; inside, it would be another type.
struct PlayerProfileModel;

namespace tessel {

struct AddFriendRequest : Request {
  DESCRIBED(AddFriendRequest, Request)
  using Reply = struct AddFriendResponse;
  KEY(1, friendId, Text);
};
struct AddFriendResponse : Response {
  DESCRIBED(AddFriendResponse, Response)
  KEY(1, requiresConfirmation, bool) = false;
  // Null unless filled in, and nothing ties it to the flag above, so check it before use.
  KEY(2, friendsProfile, Shared<PlayerProfileModel>);
};
struct RemoveFriendRequest : Request {
  DESCRIBED(RemoveFriendRequest, Request)
  using Reply = OkResponse;
  KEY(1, friendId, Text);
};
struct GetFriendsRequest : Request {
  DESCRIBED(GetFriendsRequest, Request)
  using Reply = struct GetFriendsResponse;
};
struct GetFriendsResponse : Response {
  DESCRIBED(GetFriendsResponse, Response)
  KEY(1, friends, List<Shared<PlayerProfileModel>>);
};

}  // namespace tessel
}  // namespace game
