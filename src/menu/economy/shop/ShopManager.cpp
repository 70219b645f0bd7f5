#include "menu/economy/shop/ShopManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(ShopManager);

}  // namespace game
