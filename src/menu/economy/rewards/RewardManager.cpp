#include "menu/economy/rewards/RewardManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(RewardManager);

}  // namespace game
