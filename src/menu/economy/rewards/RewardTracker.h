#pragma once

#include "engine/base/Event.h"
#include "engine/world/Routine.h"
#include "foundation/core/ModuleBase.h"

namespace game {

class RewardManager;

// Counts the heroes that can be upgraded, opens the chests that the player owns, and shows what a season has left him.
class RewardTracker : public ModuleBase<RewardManager> {
 public:
  // Asks the backend and presents what was inside.
  static void OpenChest(const Text& chestId, const Callback<>& onPresented = {}, const Callback<>& onFailed = {});
  // The same after so many seconds, for one that the answer that is being told brings.
  static void OpenNewChest(const Text& chestId, double delay, const Callback<>& onPresented = {},
                           const Callback<>& onFailed = {});

  void CheckHeroesUpgradeAvailableTag();
  void CheckUnopenedChests();  // opens the first, and the next one once that is answered

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  static Routine GoOn(double pause);  // after an answer
  void ShowSeasonRewards();

  bool m_IsOpening = false;
};

}  // namespace game
