#include "menu/social/team/TeammateInviteUI.h"

namespace game {

REGISTER(TeammateInviteUI);

}  // namespace game
