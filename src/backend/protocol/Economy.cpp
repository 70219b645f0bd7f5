/*
 * Registers the requests that change a player's belongings, with their answers, under the
 * "Tessel.Shared.Queries" name that cloud saves and direct messages use as well. Economy.h only
 * declares the missions, items and other models that these messages carry, so the headers for them
 * are included here.
 */
#include "backend/protocol/Economy.h"

#include "backend/protocol/Missions.h"
#include "models/InventoryItem.h"
#include "models/TheoreticalItem.h"
#include "models/TrophyRoad.h"
#include "models/UserDataModel.h"

namespace game::tessel {

// OkResponse, the answer to SetReferrerRequest, is not in the list, as it comes from a header of
// its own.
REGISTER_PROTOCOL("Tessel.Shared.Queries", ChooseInitialHeroRequest, ChooseInitialHeroResponse, UnlockHeroRequest,
                  UnlockHeroResponse, UpgradeHeroRequest, UpgradeHeroResponse, OpenChestRequest, OpenChestResponse,
                  ClaimBonusRequest, ClaimBonusResponse, ClaimBattlePassItemRequest, ClaimBattlePassItemResponse,
                  BoostBattlePassRequest, BoostBattlePassResponse, RefillKeyTokensRequest, RefillKeyTokensResponse,
                  ClaimTrophyRoadItemRequest, ClaimTrophyRoadItemResponse, ClaimMissionRewardRequest,
                  ClaimMissionRewardResponse, BuyMissionRequest, BuyMissionResponse, SetReferrerRequest,
                  ClaimReferredUserRewardRequest, ClaimReferredUserRewardResponse, GrantMatchRewardRequest,
                  GrantMatchRewardResponse, DoubleMatchRewardRequest, DoubleMatchRewardResponse, PurchaseItemRequest,
                  PurchaseItemResponse, PurchaseWheelspinRequest, PurchaseWheelspinResponse)

}  // namespace game::tessel
