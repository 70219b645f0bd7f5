#include "menu/social/friends/AddFriendsUI.h"

namespace game {

REGISTER(AddFriendsUI);

}  // namespace game
