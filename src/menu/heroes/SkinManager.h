#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The wardrobe's clothes.
class SkinManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(SkinManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
