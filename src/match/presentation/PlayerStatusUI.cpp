/*
 * Registers the type by which a hero's bars are looked up.
 */
#include "match/presentation/PlayerStatusUI.h"

namespace game {

REGISTER(PlayerStatusUI);

}  // namespace game
