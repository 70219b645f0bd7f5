#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The requests of those who want to be friends.
class FriendInviteList : public AutorefMono {
  DESCRIBED(FriendInviteList, AutorefMono)
};

}  // namespace game
