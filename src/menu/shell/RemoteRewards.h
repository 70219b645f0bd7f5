#pragma once

#include "online/remote/RemoteActionsManager.h"

namespace game {

// Lets the backend's commands know that the menu shows, and passes their rewards on.
class RemoteRewards : public RemoteActionsMenu {
  DESCRIBED(RemoteRewards, RemoteActionsMenu)

 public:
  void Reward(const List<Shared<TheoreticalItem>>& items, const Text& chestId, bool skipSummary) override;
  void OnCreate() override;
};

}  // namespace game
