#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The settings.
class SettingsManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(SettingsManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
