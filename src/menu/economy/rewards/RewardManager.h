#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// Presents what the player has won.
class RewardManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(RewardManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
