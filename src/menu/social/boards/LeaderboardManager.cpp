#include "menu/social/boards/LeaderboardManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(LeaderboardManager);

}  // namespace game
