#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The shop.
class ShopManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(ShopManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
