#include "menu/economy/offers/ThumbnailManager.h"

namespace game {

REGISTER(ThumbnailManager);

}  // namespace game
