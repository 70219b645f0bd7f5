/*
 * Finds the stamina display among its children when it is created.
 */
#include "match/presentation/hud/PlayerStatusUI.h"

#include "match/presentation/hud/PlayerStatusUIStamina.h"

namespace game {

REGISTER(PlayerStatusUI);

void PlayerStatusUI::OnCreate() { stamina = GetInChildren<PlayerStatusUIStamina>(); }

}  // namespace game
