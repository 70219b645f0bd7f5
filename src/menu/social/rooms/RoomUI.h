#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The room that the player is in.
class RoomUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(RoomUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
