#include "menu/social/friends/FriendList.h"

namespace game {

REGISTER(FriendList);

}  // namespace game
