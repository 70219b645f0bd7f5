#include "menu/heroes/HeroDescriptionUI.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(HeroDescriptionUI);

}  // namespace game
