#include "menu/heroes/EmoteManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(EmoteManager);

}  // namespace game
