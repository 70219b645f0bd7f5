/*
 * Offers the player's economy as ready-made requests, such as upgrading a hero or opening a chest.
 * Each member is a CloudRequest bound to Manager, which the Module base sets up before these
 * initializers run. The class adds no state beyond them.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {

class UserInventory : public Module<TesselClient> {
 public:
  using Module::Module;

  CloudRequest<ChooseInitialHeroRequest> ChooseInitialHero{Manager};
  CloudRequest<UpgradeHeroRequest> UpgradeHero{Manager};
  CloudRequest<UnlockHeroRequest> UnlockHero{Manager};
  CloudRequest<ClaimBonusRequest> ClaimBonus{Manager};
  CloudRequest<ClaimBattlePassItemRequest> ClaimBattlePassItem{Manager};
  CloudRequest<ClaimTrophyRoadItemRequest> ClaimTrophyRoadItem{Manager};
  CloudRequest<ClaimDailyLeaderboardRewardRequest> ClaimDailyLeaderboardReward{Manager};
  CloudRequest<ClaimMVPLeaderboardRewardRequest> ClaimMVPLeaderboardReward{Manager};
  CloudRequest<ClaimMissionRewardRequest> ClaimMissionReward{Manager};
  CloudRequest<BuyMissionRequest> BuyMission{Manager};
  CloudRequest<ClaimReferredUserRewardRequest> ClaimReferredUserReward{Manager};
  CloudRequest<GrantMatchRewardRequest> GrantMatchReward{Manager};
  CloudRequest<DoubleMatchRewardRequest> DoubleMatchReward{Manager};
  CloudRequest<RefillKeyTokensRequest> RefillKeyTokens{Manager};
  CloudRequest<BoostBattlePassRequest> BoostBattlePass{Manager};
  // Gets twice the usual time. The product is worked out once, when the module is constructed, so
  // RequestTimeout has to be set by then and a later change doesn't reach this request.
  CloudRequest<PurchaseItemRequest> PurchaseItem{Manager, 2 * Manager.RequestTimeout};
  CloudRequest<PurchaseWheelspinRequest> PurchaseWheelspin{Manager};
  CloudRequest<OpenChestRequest> OpenChest{Manager};
};

}  // namespace game::tessel
