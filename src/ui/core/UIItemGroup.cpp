#include "ui/core/UIItemGroup.h"

namespace game {

REGISTER(UIItemGroupBase);

}  // namespace game
