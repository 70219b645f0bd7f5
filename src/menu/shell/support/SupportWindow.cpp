#include "menu/shell/support/SupportWindow.h"

namespace game {

REGISTER(SupportWindow);

}  // namespace game
