#include "menu/economy/shop/ShopManager.h"

#include "menu/shared/scroll/ScrollRectTween.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(ShopManager);

}  // namespace game
