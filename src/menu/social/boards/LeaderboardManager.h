#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class UIElement;

// The leaderboards.
class LeaderboardManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(LeaderboardManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
};

}  // namespace game
