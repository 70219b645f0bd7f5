#include "menu/economy/rewards/RewardManager.h"

#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RewardManager);

void RewardManager::Reward(const RewardDescription& description) {
  Current = description;
  uiElement->Show();
  if (!description.callback) return;
  TesselManager::Inst()->Inventory->ModifyItemAmountsLocally(description.items);
  description.callback();
}

}  // namespace game
