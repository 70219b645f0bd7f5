/*
 * Describes what is kept about a player. UserDataModel is the root: it holds the progress, the
 * player's own shop, the wheel, purchases, friends and bans. Account data and the profile that
 * others see are separate types, and PlayerStatistics serves both the profile and the stored data.
 * Remote settings and events stand on their own.
 */
#pragma once

#include "models/CountryCode.h"
#include "models/ShopStorefront.h"

namespace game {

struct UserAccountInfo {
  DESCRIBED(UserAccountInfo)
  KEY(0, id, Text);
  KEY(1, country, CountryCode) = CountryCode::Unknown;
  KEY(2, createdUtc, int64_t) = 0;
  // Absent for what isn't linked.
  KEY(3, email, Text);
  KEY(4, facebookId, Text);
  KEY(5, customId, Text);
  KEY(6, androidId, Text);
  KEY(7, iosId, Text);
  KEY(8, gameCenterId, Text);
  KEY(9, playGamesId, Text);
};

struct PlayerStatistics {
  DESCRIBED(PlayerStatistics)
  KEY(0, totalTrophies, int) = 0;
};

// Another player as this one sees him.
struct PlayerProfileModel {
  DESCRIBED(PlayerProfileModel)
  KEY(1, id, Text);
  KEY(2, displayName, Text);
  KEY(3, avatarUrl, Text);
  KEY(4, stats, Shared<PlayerStatistics>) = Fresh;
};

struct BattlePassPlayerProgress {
  DESCRIBED(BattlePassPlayerProgress)
  KEY(1, battlePassId, Text);  // the season
  KEY(2, isPremium, bool) = false;
  // An index, so 0 would already mean the first reward; -1 stands for none claimed. The free and
  // the premium rewards are counted apart.
  KEY(3, claimedFreeIdx, int) = -1;
  KEY(4, claimedPremiumIdx, int) = -1;
  KEY(5, utcValidUntil, int64_t) = 0;
};

struct TrophyRoadPlayerProgress {
  DESCRIBED(TrophyRoadPlayerProgress)
  KEY(1, maxRewardClaimedTrophies, int) = 0;  // gates up to here are open
};

struct PlayerInfo {
  DESCRIBED(PlayerInfo)
  KEY(1, keyTokens, int) = 0;
  KEY(2, lastKeyTokenRechargeUtc, int64_t) = 0;
  KEY(3, lastDailyLeaderboardReward, int) = 0;  // version of the last board whose reward was claimed
  KEY(4, lastMVPLeaderboardReward, int) = 0;
  KEY(5, chestPoints, int) = 0;
  KEY(6, referrerUserId, Text);
  KEY(7, referredUsers, List<Text>) = Fresh;
  KEY(8, variables, Map<Text, Text>) = Fresh;
  static constexpr const char* kSeasonRewards = "season_rewards";  // items in JSON, once: what the last one's end gave
  KEY(9, battlePass, Shared<BattlePassPlayerProgress>) = Fresh;
  KEY(10, trophyRoad, Shared<TrophyRoadPlayerProgress>) = Fresh;
};

struct PlayerStoreInfo {
  DESCRIBED(PlayerStoreInfo)
  KEY(1, dailyItems, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  // Here the container's item is just the id, and each offer runs out at its own time. The pack
  // itself has to be looked up by that id.
  KEY(3, specialOffers, List<Shared<TemporaryContainer<int>>>) = Fresh;  // store ids of special packs
};

struct WheelspinResult {
  DESCRIBED(WheelspinResult)
  KEY(1, slot, int) = 0;  // the one that wins
  KEY(2, gems, int) = 0;  // the price, either way; 0 is free
  KEY(3, ads, int) = 0;
};

// The prize wheel as the backend prepared it for the player.
struct WheelspinDrop {
  DESCRIBED(WheelspinDrop)
  KEY(1, enabled, bool) = false;
  KEY(2, slots, List<Shared<TheoreticalItem>>) = Fresh;
  // Prepared in advance, one for each turn. With resultIndex 1 and a slot of 3 in results[1], the
  // next turn wins slots[3].
  KEY(3, results, List<Shared<WheelspinResult>>) = Fresh;
  KEY(4, resultIndex, int) = 0;  // of the next turn
  KEY(5, utcValidUntil, int64_t) = 0;
};

// Keeps the currency and the price with the store id, so the record stays readable after the
// shop's prices have changed.
struct PurchaseRecord {
  DESCRIBED(PurchaseRecord)
  KEY(1, storeId, int) = 0;
  KEY(2, currency, StoreCurrency) = StoreCurrency::CO;
  KEY(3, price, float) = 0;
  KEY(4, utc, int64_t) = 0;
};

// Has no currency field, unlike PurchaseRecord, but an orderId.
struct RealMoneyPurchaseRecord {
  DESCRIBED(RealMoneyPurchaseRecord)
  KEY(1, storeId, int) = 0;
  KEY(2, price, float) = 0;
  KEY(3, utc, int64_t) = 0;
  KEY(4, orderId, Text);
};

// A ban is a span of time with its message; a player can have several, as UserDataModel keeps a
// list.
struct UserBanRecord {
  DESCRIBED(UserBanRecord)
  KEY(1, startUtc, int64_t) = 0;
  KEY(2, endUtc, int64_t) = 0;
  KEY(3, message, Text);
};

// The player's stored progress.
struct UserDataModel {
  DESCRIBED(UserDataModel)
  KEY(1, id, Text);
  KEY(2, displayName, Text);
  KEY(3, avatarUrl, Text);
  KEY(4, latestPurchases, List<Shared<PurchaseRecord>>) = Fresh;
  KEY(5, realMoneyPurchases, List<Shared<RealMoneyPurchaseRecord>>) = Fresh;
  KEY(6, playerInfo, Shared<PlayerInfo>) = Fresh;
  KEY(7, playerStoreInfo, Shared<PlayerStoreInfo>) = Fresh;
  KEY(8, stats, Shared<PlayerStatistics>) = Fresh;
  KEY(9, wheelspin, Shared<WheelspinDrop>) = Fresh;
  KEY(10, friends, List<Text>) = Fresh;
  KEY(11, friendRequests, List<Text>) = Fresh;
  KEY(12, banRecords, List<Shared<UserBanRecord>>) = Fresh;

  // Also serves as the default constructor, with an absent id. Being explicit, it keeps a mere
  // Text from turning into a whole user unnoticed.
  explicit UserDataModel(Text userId = {}) : id(std::move(userId)) {}
};

struct RemoteSettings {
  DESCRIBED(RemoteSettings)
  KEY(0, settings, Map<Text, Text>) = Fresh;
  KEY(1, actions, List<Text>) = Fresh;
};

struct UserEvent {
  DESCRIBED(UserEvent)
  KEY(1, id, Text);
  KEY(2, name, Text);
  KEY(3, userId, Text);
  KEY(4, utc, int64_t) = 0;
  // The values are trees, so a parameter can be a text, an array or an object, unlike those in
  // PlayerInfo's variables, which are plain text.
  KEY(5, parameters, Map<Text, Value>);
};

}  // namespace game
