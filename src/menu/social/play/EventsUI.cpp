#include "menu/social/play/EventsUI.h"

namespace game {

REGISTER(EventsUI);

}  // namespace game
