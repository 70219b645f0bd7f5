/*
 * Registers the records that make up a battle pass season.
 */
#include "models/BattlePass.h"

namespace game {

REGISTER(BattlePassDateRange);
REGISTER(BattlePassRewardItem);
REGISTER(BattlePassTire);
REGISTER(BattlePass);

}  // namespace game
