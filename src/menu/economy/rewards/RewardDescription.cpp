#include "menu/economy/rewards/RewardDescription.h"

#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"

namespace game {

void RewardDescription::Reward() const { MenuManager::Inst()->rewardManager->Reward(*this); }

}  // namespace game
