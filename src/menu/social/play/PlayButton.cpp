#include "menu/social/play/PlayButton.h"

namespace game {

REGISTER(PlayButton);

}  // namespace game
