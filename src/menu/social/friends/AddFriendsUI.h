#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The ways to new friends.
class AddFriendsUI : public AutorefMono {
  DESCRIBED(AddFriendsUI, AutorefMono)

 public:
  void ShareInvite() {}
};

}  // namespace game
