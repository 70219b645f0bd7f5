#include "menu/economy/rewards/RewardManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(RewardManager);

void RewardManager::Reward(const RewardDescription& description) {
  Current = description;
  uiElement->Show();
}

}  // namespace game
