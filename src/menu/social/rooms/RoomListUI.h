#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The rooms that can be joined.
class RoomListUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(RoomListUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
