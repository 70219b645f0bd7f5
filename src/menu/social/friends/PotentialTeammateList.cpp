#include "menu/social/friends/PotentialTeammateList.h"

namespace game {

REGISTER(PotentialTeammateList);

}  // namespace game
