#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The wardrobe's emotes.
class EmoteManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(EmoteManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
