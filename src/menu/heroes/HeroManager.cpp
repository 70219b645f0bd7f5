#include "menu/heroes/HeroManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(HeroManager);

}  // namespace game
