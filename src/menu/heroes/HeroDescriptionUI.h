#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// One hero's screen.
class HeroDescriptionUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(HeroDescriptionUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
