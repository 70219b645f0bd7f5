#include "menu/social/team/CreateTeamsUI.h"

namespace game {

REGISTER(CreateTeamsUI);

}  // namespace game
