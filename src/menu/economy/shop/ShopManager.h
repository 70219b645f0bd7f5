#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class ScrollRectTween;
class UIElement;

// The shop.
class ShopManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(ShopManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  // To the shelves where a player is sent who can't pay.
  FIELD(gemsRectTween, Ref<ScrollRectTween>);
  FIELD(coinsRectTween, Ref<ScrollRectTween>);
};

}  // namespace game
