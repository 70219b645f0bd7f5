#pragma once

#include "models/DropBucket.h"
#include "models/RoomModel.h"
#include "models/Secret.h"
#include "models/TheoreticalItem.h"
#include "models/TrophyRoad.h"

namespace game {

// What the backend tunes without a new version of the game. Times are in seconds where no name says otherwise.

struct AdUnit {
  DESCRIBED(AdUnit)
  FIELD(id, Text);
  FIELD(floor, float) = 0;  // its least price
};

struct MediationSettings {
  DESCRIBED(MediationSettings)
  FIELD(minInterval, int) = 0;  // from one ad to the next
  FIELD(preloadAdInterval, int) = 60;
  FIELD(initialReloadDeltaIndex, int) = -10;
  FIELD(reloadDeltaIndex, int) = -99;
  FIELD(unitPrefix, Text);
  FIELD(preWaterfall, List<AdUnit>) = Fresh;  // tried before the others
  FIELD(units, List<AdUnit>) = Fresh;
};

struct AdSettings {
  DESCRIBED(AdSettings)
  FIELD(adToGemsRate, int) = 10;  // what a watched ad is worth
  FIELD(rewardedAdLimitPer20Min, int) = 40;
  FIELD(minMatchCountForInterstitials, int) = 4;
  FIELD(watchAdForFreeItemsInShop, bool) = true;
  FIELD(claimBonusRewardTimer, float) = 6;
  FIELD(maxMissionRerollsPerDay, int) = 5;
  FIELD(freeMissionRerollsPerDay, int) = 1;
  FIELD(bonusMissionsPerDay, int) = 5;
  FIELD(interstitialAndroid, MediationSettings);
  FIELD(rewardedAndroid, MediationSettings);
  FIELD(interstitialIos, MediationSettings);
  FIELD(rewardedIos, MediationSettings);
};

struct LeaderboardSettings {
  struct LeaderboardReward {
    DESCRIBED(LeaderboardReward)
    FIELD(topRank, MinMaxInt);
    FIELD(topPercentage, MinMaxFloat);
    FIELD(rewards, List<DropBucket>) = Fresh;
  };
  static constexpr MinMaxInt kAnyRank{0, std::numeric_limits<int>::max()};

  DESCRIBED(LeaderboardSettings)
  FIELD(dailyTopRewards, List<LeaderboardReward>) = {{kAnyRank, {0, 1}}, {kAnyRank, {1, 5}}, {kAnyRank, {5, 10}}};
  FIELD(mvpTopRewards, List<LeaderboardReward>) = {{kAnyRank, {0, 1}}, {kAnyRank, {1, 10}}, {kAnyRank, {10, 30}}};
};

// The most that the doubled part of a match's reward can be.
struct BonusRewardLimits {
  DESCRIBED(BonusRewardLimits)
  FIELD(bonusMultiplier, float) = 0.5f;
  FIELD(coinsLimit, int) = 40;
  FIELD(gemsLimit, int) = 2;
  FIELD(keysLimit, int) = 10;
  FIELD(boosterLimit, int) = 10;
  FIELD(commonCardsLimit, int) = 5;
  FIELD(rareCardsLimit, int) = 2;
  FIELD(epicCardsLimit, int) = 0;
  FIELD(legendaryCardsLimit, int) = 0;
};

// Factors for the trophies of a match, from one end of the range of trophies to the other.
struct TrophyBasedRewardMultiplier {
  DESCRIBED(TrophyBasedRewardMultiplier)
  FIELD(targetTrophies, MinMaxInt) = {0, 1000};
  FIELD(winnerMultiplier, FloatRange) = {1, 1};
  FIELD(loserMultiplier, FloatRange) = {1, 1};
  FIELD(drawMultiplier, FloatRange) = {1, 1};
};

struct ProgressSettings {
  DESCRIBED(ProgressSettings)
  FIELD(enableWheelspins, bool) = false;
  FIELD(keyTokenRechargeRate, int) = 10;
  FIELD(keyTokenRechargeDelayMinutes, int) = 180;
  FIELD(keyTokenMaxValue, int) = 100;
  FIELD(keyTokenAdRefillValue, int) = 50;
  FIELD(keyTokenAdRefillInterval, int) = 3600;
  FIELD(battlePassBoostKeysValue, int) = 30;
  FIELD(watchADToDoubleMatchReward, bool) = true;
  FIELD(payGemsToDoubleMatchReward, bool) = true;
  FIELD(bonusLimits, BonusRewardLimits);
  FIELD(trophyMultipliers, List<TrophyBasedRewardMultiplier>) = Fresh;
  FIELD(chooseInitialHero, List<Text>);
  FIELD(initialInventory, List<Shared<TheoreticalItem>>);
};

struct OfferSettings {
  DESCRIBED(OfferSettings)
  FIELD(maxPersonalOffersInShop, int) = 3;
  FIELD(maxStaticOffersInShop, int) = 3;
  FIELD(thumbnailDuration, float) = 3.5f;
  FIELD(showFriendInviteThumbnail, bool) = true;
  FIELD(minDelayBetweenPopUpOffers, int) = 60;
  FIELD(specialOfferPopUpIntervals, List<int>) = {10, 5};  // one after the other, in minutes
  FIELD(friendInvitePopUpIntervals, List<int>) = {10, 1440, 1440, 10080};
  FIELD(joinedFriendReward, List<Shared<TheoreticalItem>>) = JoinedFriendReward();

  static List<Shared<TheoreticalItem>> JoinedFriendReward();
};

struct AnalyticsSettings {  // how much of it counts as being engaged
  DESCRIBED(AnalyticsSettings)
  FIELD(engagedWithGameplay, int) = 30;
  FIELD(engagedWithRewardedAds, int) = 10;
  FIELD(engagedMatchesWithFriends, int) = 3;
};

struct OtherSettings {
  DESCRIBED(OtherSettings)
  FIELD(maxFriends, int) = 200;
  FIELD(maxFriendRequestsPerDay, int) = 20;
  FIELD(localFTUEMatchCount, int) = 12;  // a new player's matches, until the delay has grown to the usual one
  FIELD(localFTUEMatchDifficultyIndex, int) = 0;
  FIELD(startLocalMatchDelayFTUE, float) = 2;
  FIELD(startLocalMatchDelay, float) = 12;
  FIELD(shortenFirebaseLinks, bool) = true;
  FIELD(joinDiscordUrl, Text) = "";  // without one there is no button
  FIELD(askToRateTheMatchChance, float) = 0.3f;
  FIELD(askForFeedbackMatchRating, MinMaxFloat) = {0, 0.35f};
  FIELD(joinedFriendReward, List<Shared<TheoreticalItem>>) = OfferSettings::JoinedFriendReward();  // obsolete
};

struct VoiceChatSettings {
  DESCRIBED(VoiceChatSettings)
  FIELD(enabled, bool) = true;
  FIELD(serverUri, Text);
  FIELD(domain, Text);
  FIELD(tokenIssuer, Text);
  FIELD(tokenSigningKey, Secret);
  FIELD(logOutDelay, float) = 30;
};

struct RoomSettings {
  DESCRIBED(RoomSettings)
  FIELD(searchResultPerPage, int) = 30;
  FIELD(repeatTheSearchDelay, float) = 20;
  FIELD(searchCacheMaxAge, float) = 15;
  FIELD(minPlayers, int) = 2;
  FIELD(minPlayersPerTeam, int) = 1;
  // What a room may choose.
  FIELD(modes, List<Text>) = Fresh;
  FIELD(scenes, List<Text>) = Fresh;    // none: all that these modes are played in
  FIELD(heroLevel, List<int>) = Fresh;  // the highest; the first is preselected
  FIELD(voiceChat, List<VoiceChatOption>) = Fresh;
  FIELD(privacy, List<RoomPrivacy>) = Fresh;
};

struct VersionSettings {
  DESCRIBED(VersionSettings)
  FIELD(forceUpdate, bool) = false;
  FIELD(minRequiredVersion, Text) = "0.0.0";
  FIELD(androidDownloadLink, Text) = "";
  FIELD(iosDownloadLink, Text) = "";
};

enum class PingMethod { UDP = 0, HTTP = 5, KADRA = 10 };  // the last: through the engine
ENUM_NAMES(PingMethod, UDP, HTTP, KADRA)

struct PingSetting {
  DESCRIBED(PingSetting)
  FIELD(region, Text);
  FIELD(method, PingMethod) = PingMethod::UDP;
  FIELD(samples, int) = 5;
  FIELD(retries, int) = 2;
  FIELD(timeoutInSeconds, float) = 2;
  FIELD(periodicityInMinutes, int) = 30;
  FIELD(endpoints, List<Text>);
};

struct TitleSettings {
  DESCRIBED(TitleSettings)
  FIELD(ads, AdSettings);
  FIELD(leaderboards, LeaderboardSettings);
  FIELD(progress, ProgressSettings);
  FIELD(version, VersionSettings);
  FIELD(offer, OfferSettings);
  FIELD(other, OtherSettings);
  FIELD(analytics, AnalyticsSettings);
  FIELD(trophyRoad, TrophyRoad);
};

}  // namespace game
