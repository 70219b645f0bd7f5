#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The road of rewards for trophies.
class TrophyRoadManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(TrophyRoadManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
