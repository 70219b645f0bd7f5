#include "menu/economy/road/TrophyRoadManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(TrophyRoadManager);

}  // namespace game
