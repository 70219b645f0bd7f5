#pragma once

#include "backend/protocol/OkResponse.h"
#include "models/Currency.h"

// What changes the player's belongings. The backend decides: an answer without items grants nothing. Each of these
// requests bears a receipt: see Receipt.h.
namespace game {

struct PlayerInfo;
struct PurchaseRecord;
struct TheoreticalItem;
struct TrophyRoadRewardItem;
struct UserInventoryModel;
struct WheelspinDrop;

namespace tessel {

struct Mission;

// ---- Heroes

struct ChooseInitialHeroRequest : Request {
  DESCRIBED(ChooseInitialHeroRequest, Request)
  using Reply = struct ChooseInitialHeroResponse;
  KEY(1, heroId, Text);
  KEY(2, receipt, Text);
};
struct ChooseInitialHeroResponse : Response {
  DESCRIBED(ChooseInitialHeroResponse, Response)
  KEY(1, inventory, Shared<UserInventoryModel>);
};

struct UnlockHeroRequest : Request {
  DESCRIBED(UnlockHeroRequest, Request)
  using Reply = struct UnlockHeroResponse;
  KEY(1, heroId, Text);
  KEY(2, receipt, Text);
};
struct UnlockHeroResponse : Response {
  DESCRIBED(UnlockHeroResponse, Response)
  KEY(1, userInventory, Shared<UserInventoryModel>);
};

struct UpgradeHeroRequest : Request {
  DESCRIBED(UpgradeHeroRequest, Request)
  using Reply = struct UpgradeHeroResponse;
  KEY(1, heroId, Text);
  KEY(2, receipt, Text);
  KEY(3, level, std::optional<int>);  // the hero's, as the player saw it with its price; absent: whichever he has
};
struct UpgradeHeroResponse : Response {
  DESCRIBED(UpgradeHeroResponse, Response)
  KEY(1, currency, Map<Text, int>);  // as it is now
};

// ---- Chests

struct OpenChestRequest : Request {
  DESCRIBED(OpenChestRequest, Request)
  using Reply = struct OpenChestResponse;
  KEY(1, chestId, Text);
  KEY(2, receipt, Text);
};
struct OpenChestResponse : Response {
  DESCRIBED(OpenChestResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
  KEY(2, bonusItems, List<Shared<TheoreticalItem>>);  // that the player may claim, too
};

struct ClaimBonusRequest : Request {
  DESCRIBED(ClaimBonusRequest, Request)
  using Reply = struct ClaimBonusResponse;
  KEY(1, token, Token) = Token::AD;
  KEY(2, bonusItems, List<Shared<TheoreticalItem>>);
  KEY(3, receipt, Text);
};
struct ClaimBonusResponse : Response {
  DESCRIBED(ClaimBonusResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
};

// ---- Progress

struct ClaimBattlePassItemRequest : Request {
  DESCRIBED(ClaimBattlePassItemRequest, Request)
  using Reply = struct ClaimBattlePassItemResponse;
  KEY(1, premium, bool) = false;  // of which track the next one is wanted
  KEY(2, receipt, Text);
  KEY(3, tire, std::optional<int>);  // the one that the player saw; absent: whichever is next
};
struct ClaimBattlePassItemResponse : Response {
  DESCRIBED(ClaimBattlePassItemResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
  KEY(2, playerInfo, Shared<PlayerInfo>);
  KEY(3, currency, Map<Text, int>);
};

struct BoostBattlePassRequest : Request {
  DESCRIBED(BoostBattlePassRequest, Request)
  using Reply = struct BoostBattlePassResponse;
  KEY(1, receipt, Text);
};
struct BoostBattlePassResponse : Response {
  DESCRIBED(BoostBattlePassResponse, Response)
  KEY(1, keys, int) = 0;
};

struct RefillKeyTokensRequest : Request {
  DESCRIBED(RefillKeyTokensRequest, Request)
  using Reply = struct RefillKeyTokensResponse;
  KEY(1, receipt, Text);
};
struct RefillKeyTokensResponse : Response {
  DESCRIBED(RefillKeyTokensResponse, Response)
  KEY(1, keyTokens, int) = 0;
};

struct ClaimTrophyRoadItemRequest : Request {
  DESCRIBED(ClaimTrophyRoadItemRequest, Request)
  using Reply = struct ClaimTrophyRoadItemResponse;
  KEY(1, receipt, Text);
  KEY(2, requiredTrophies, int) = 0;  // of the step that the player saw; 0: whichever is next
};
struct ClaimTrophyRoadItemResponse : Response {
  DESCRIBED(ClaimTrophyRoadItemResponse, Response)
  KEY(1, claimedItem, Shared<TrophyRoadRewardItem>);
  KEY(2, playerInfo, Shared<PlayerInfo>);
};

struct ClaimMissionRewardRequest : Request {
  DESCRIBED(ClaimMissionRewardRequest, Request)
  using Reply = struct ClaimMissionRewardResponse;
  KEY(1, trackerId, Text);  // of the mission
  KEY(2, rewards, List<Shared<TheoreticalItem>>);
  KEY(3, receipt, Text);
};
struct ClaimMissionRewardResponse : Response {
  DESCRIBED(ClaimMissionRewardResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
};

// Another mission, for a swap or as a bonus. The game has drawn it and shows it at once. It comes into the saved
// missions together with the payment, so that a game that ends in between loses neither.
struct BuyMissionRequest : Request {
  DESCRIBED(BuyMissionRequest, Request)
  using Reply = struct BuyMissionResponse;
  KEY(1, token, Token) = Token::AD;
  KEY(2, saveKey, Text);              // of the missions in the cloud save
  KEY(3, nextResetUTC, int64_t) = 0;  // with those that replace them it is over, too
  KEY(4, mission, Shared<Mission>);
  KEY(5, replacedId, int) = 0;  // of the mission whose place it takes; 0 for none
  KEY(6, receipt, Text);
};
struct BuyMissionResponse : Response {
  DESCRIBED(BuyMissionResponse, Response)
  KEY(1, currency, Map<Text, int>);  // as it is now
};

struct SetReferrerRequest : Request {
  DESCRIBED(SetReferrerRequest, Request)
  using Reply = OkResponse;
  KEY(1, referrerUserId, Text);
};

struct ClaimReferredUserRewardRequest : Request {
  DESCRIBED(ClaimReferredUserRewardRequest, Request)
  using Reply = struct ClaimReferredUserRewardResponse;
  KEY(1, referredUserId, Text);
  KEY(2, receipt, Text);
};
struct ClaimReferredUserRewardResponse : Response {
  DESCRIBED(ClaimReferredUserRewardResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
};

// ---- Matches

struct GrantMatchRewardRequest : Request {
  DESCRIBED(GrantMatchRewardRequest, Request)
  using Reply = struct GrantMatchRewardResponse;
  KEY(1, heroId, Text);
  KEY(2, trophies, int) = 0;
  KEY(3, rewardKeys, int) = 0;
  KEY(4, rewardCoins, int) = 0;
  KEY(5, rewardGems, int) = 0;
  KEY(6, receipt, Text);
};
struct GrantMatchRewardResponse : Response {
  DESCRIBED(GrantMatchRewardResponse, Response)
  KEY(1, playerInfo, Shared<PlayerInfo>);
  KEY(2, currency, Map<Text, int>);
  KEY(3, heroId, Text);
  KEY(4, trophies, int) = 0;
  KEY(5, keyBoosterCount, int) = 0;  // that are left
};

struct DoubleMatchRewardRequest : Request {
  DESCRIBED(DoubleMatchRewardRequest, Request)
  using Reply = struct DoubleMatchRewardResponse;
  KEY(1, token, Token) = Token::AD;
  KEY(2, reward, List<Shared<TheoreticalItem>>);
  KEY(3, receipt, Text);
};
struct DoubleMatchRewardResponse : Response {
  DESCRIBED(DoubleMatchRewardResponse, Response)
  KEY(1, token, Token) = Token::AD;
  KEY(2, reward, List<Shared<TheoreticalItem>>);
};

// ---- The shop, for coins, gems and keys

struct PurchaseItemRequest : Request {
  DESCRIBED(PurchaseItemRequest, Request)
  using Reply = struct PurchaseItemResponse;
  KEY(1, storeShelf, Text);
  KEY(2, storeId, int) = 0;
  KEY(4, unused, Text);  // places 3 and 4 travel empty
  KEY(5, receipt, Text);
  // What the player was asked about: under the same number there may be something else by now. None: whatever it is.
  KEY(6, goods, List<Shared<TheoreticalItem>>);
};
struct PurchaseItemResponse : Response {
  DESCRIBED(PurchaseItemResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
  KEY(2, latestPurchases, List<Shared<PurchaseRecord>>);
};

struct PurchaseWheelspinRequest : Request {
  DESCRIBED(PurchaseWheelspinRequest, Request)
  using Reply = struct PurchaseWheelspinResponse;
  KEY(1, token, Token) = Token::AD;
  KEY(2, receipt, Text);
  KEY(3, wheelUntil, int64_t) = 0;   // the `utcValidUntil` of the one that the player saw; 0: whichever is there
  KEY(4, turn, std::optional<int>);  // its `resultIndex`, on which the price hangs; absent: whichever is next
};
struct PurchaseWheelspinResponse : Response {
  DESCRIBED(PurchaseWheelspinResponse, Response)
  KEY(1, resultSlot, int) = 0;  // index into the wheel's results
  KEY(2, playerWheelspin, Shared<WheelspinDrop>);
};

}  // namespace tessel
}  // namespace game
