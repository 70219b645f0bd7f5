/*
 * Registers the types for a player's account, profile, progress, purchases, wheel and bans, and
 * for remote settings and events.
 */
#include "models/UserDataModel.h"

namespace game {

REGISTER(UserAccountInfo);
REGISTER(PlayerStatistics);
REGISTER(PlayerProfileModel);
REGISTER(BattlePassPlayerProgress);
REGISTER(TrophyRoadPlayerProgress);
REGISTER(PlayerInfo);
REGISTER(PlayerStoreInfo);
REGISTER(WheelspinResult);
REGISTER(WheelspinDrop);
REGISTER(PurchaseRecord);
REGISTER(RealMoneyPurchaseRecord);
REGISTER(UserBanRecord);
REGISTER(UserDataModel);
REGISTER(RemoteSettings);
REGISTER(UserEvent);

}  // namespace game
