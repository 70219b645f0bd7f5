#include "menu/economy/pass/BattlePassManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(BattlePassManager);

}  // namespace game
