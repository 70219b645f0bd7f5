#pragma once

#include "engine/base/Event.h"
#include "foundation/core/ModuleBase.h"

namespace game {

class RewardManager;

// Counts the heroes that can be upgraded, and opens the chests that the player owns.
class RewardTracker : public ModuleBase<RewardManager> {
 public:
  // Asks the backend, presents what was inside and takes the chest from the inventory. Nothing happens while one of
  // that kind is being opened.
  static void OpenChest(const Text& chestId, const Callback<>& onPresented = {});
  // The same, after so many seconds and in any case, for one that was just bought or won and isn't in the inventory.
  static void OpenNewChest(const Text& chestId, double delay, const Callback<>& onPresented = {},
                           const Callback<>& onFailed = {});

  void CheckHeroesUpgradeAvailableTag();
  void CheckUnopenedChests();

  void Destroy() override;

 protected:
  void OnInitialize() override;
};

}  // namespace game
