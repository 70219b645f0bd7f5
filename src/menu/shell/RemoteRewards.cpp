#include "menu/shell/RemoteRewards.h"

#include "menu/economy/rewards/RewardDescription.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(RemoteRewards);

void RemoteRewards::OnCreate() {
  MenuManager::IsReady->AddListener(
      {this, [this](bool isReady) { *RemoteActionsManager::Menu = isReady ? this : nullptr; }}, true);
}

void RemoteRewards::Reward(const List<Shared<TheoreticalItem>>& items, const Text& chestId, bool skipSummary) {
  RewardDescription::Create(items).SetChestId(chestId).SetSkipSummary(skipSummary).Reward();
}

}  // namespace game
