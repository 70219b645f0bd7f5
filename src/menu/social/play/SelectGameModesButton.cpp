#include "menu/social/play/SelectGameModesButton.h"

namespace game {

REGISTER(SelectGameModesButton);

}  // namespace game
