#include "menu/heroes/SkinManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(SkinManager);

}  // namespace game
