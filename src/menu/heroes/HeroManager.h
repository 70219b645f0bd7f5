#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The collection of heroes.
class HeroManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(HeroManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
