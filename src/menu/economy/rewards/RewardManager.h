#pragma once

#include "foundation/core/ModuleBase.h"
#include "menu/economy/rewards/RewardDescription.h"

namespace game {

class MenuManager;
class UIElement;

// Presents what the player has won.
class RewardManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(RewardManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);

  RewardDescription Current;

  void Reward(const RewardDescription& description);
};

}  // namespace game
