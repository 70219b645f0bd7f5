#include "menu/social/friends/FriendInviteList.h"

namespace game {

REGISTER(FriendInviteList);

}  // namespace game
