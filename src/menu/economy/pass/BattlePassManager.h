#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The season's pass.
class BattlePassManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(BattlePassManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
