#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The player's friends.
class FriendList : public AutorefMono {
  DESCRIBED(FriendList, AutorefMono)
};

}  // namespace game
