#include "menu/social/team/TeamMemberVisualizer.h"

namespace game {

REGISTER(TeamMemberVisualizer);

}  // namespace game
