/*
 * Publishes itself as the menu for remote actions while the menu is ready, and withdraws when it
 * isn't. Rewards become a RewardDescription whose callback adds the items locally.
 */
#include "menu/shell/RemoteRewards.h"

#include "menu/economy/rewards/RewardDescription.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(RemoteRewards);

void RemoteRewards::OnCreate() {
  MenuManager::IsReady->AddListener(
      {this, [this](bool isReady) { *RemoteActionsManager::Menu = isReady ? this : nullptr; }}, true);
}

void RemoteRewards::Reward(const List<Shared<TheoreticalItem>>& items, const Text& chestId, bool skipSummary) {
  // The backend may know nothing of them.
  Callback<> add = [items] { TesselManager::Inst()->Inventory->ModifyItemAmountsLocally(items); };
  // The callback holds its own list, so it doesn't depend on the caller's.
  RewardDescription{.items = items}.SetChestId(chestId).SetSkipSummary(skipSummary).SetCallback(add).Reward();
}

}  // namespace game
