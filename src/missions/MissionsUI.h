/*
 * Declares the screen module that belongs to MenuManager and holds one UI element.
 */
#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The missions' screen.
class MissionsUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(MissionsUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
