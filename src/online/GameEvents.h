#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Shared.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"
#include "models/Currency.h"
#include "online/records/MatchTypes.h"

namespace game {

namespace tessel {
struct PurchaseItemResponse;
}

struct AdImpression;
struct MatchResultMessage;
struct TheoreticalItem;
struct TrophyRoadRewardItem;

// What happens in the menus, the economy, the session and, coarsely, in matches, for whoever keeps count: analytics,
// missions, widgets. Raise with RaiseGuarded. Records are valid during the call.
struct GameEvents {
  static inline PerWorld<Event<>> OnBackendAuthenticated;
  static inline PerWorld<Event<bool>> OnPersonalizationConsentChanged;  // consent
  static inline PerWorld<Event<Text>> OnBackendError;
  static inline PerWorld<Event<bool>> OnFacebookLink;      // linked
  static inline PerWorld<Event<bool>> OnGameCenterLink;    // linked
  static inline PerWorld<Event<bool>> OnPlayServicesLink;  // linked
  static inline PerWorld<Event<>> OnFriendInviteShared;
  static inline PerWorld<Event<Text>> OnFriendInviteLinkClicked;  // friend id
  static inline PerWorld<Event<>> OnGroupInviteShared;
  static inline PerWorld<Event<Text>> OnGroupInviteLinkClicked;  // team code
  static inline PerWorld<Event<const tessel::PurchaseItemResponse*>> OnItemPurchased;
  static inline PerWorld<Event<>> OnMatchReconnect;
  static inline PerWorld<Event<GameplayMode>> OnMatchStarted;
  static inline PerWorld<Event<GameplayMode>> OnMatchFinished;
  static inline PerWorld<Event<const MatchResultMessage*>> OnMatchResultReceived;
  static inline PerWorld<Event<const MatchResultMessage*, float>> OnMatchRated;  // rating
  static inline PerWorld<Event<const AdImpression*>> OnRewardedAdImpression;
  static inline PerWorld<Event<const AdImpression*>> OnInterstitialAdImpression;
  static inline PerWorld<Event<Token>> OnDoubleTheMatchReward;
  static inline PerWorld<Event<Token, int>> OnWheelspinPurchase;                            // cost
  static inline PerWorld<Event<Text, const List<Shared<TheoreticalItem>>*>> OnChestOpened;  // chest id
  static inline PerWorld<Event<Token, Text>> OnChestBonusClaimed;                           // chest id
  static inline PerWorld<Event<Token>> OnDelayedChestSkipTimer;
  // Premium, claimed index.
  static inline PerWorld<Event<bool, int, const List<Shared<TheoreticalItem>>*>> OnBattlePassItemClaimed;
  static inline PerWorld<Event<const TrophyRoadRewardItem*>> OnTrophyRoadItemClaimed;
  static inline PerWorld<Event<Text>> OnFriendIdRequestSent;  // user id, as in the next ones
  static inline PerWorld<Event<Text>> OnFriendInviteAccepted;
  static inline PerWorld<Event<Text>> OnFriendInviteDeclined;
  static inline PerWorld<Event<Text>> OnFriendJoinedUsingDeepLink;
  static inline PerWorld<Event<Text>> OnFriendAdded;
  static inline PerWorld<Event<Text>> OnFriendRemoved;
  static inline PerWorld<Event<Text>> OnHeroUnlocked;       // hero id
  static inline PerWorld<Event<Text, int>> OnHeroUpgraded;  // hero id, level
  static inline PerWorld<Event<>> OnDisplayNameChanged;
  static inline PerWorld<Event<>> OnTutorialStarted;
  static inline PerWorld<Event<int>> OnTutorialStep;
  static inline PerWorld<Event<>> OnTutorialSkipped;
  static inline PerWorld<Event<>> OnTutorialFinished;
  static inline PerWorld<Event<int, Text>> OnFTUE_StepFinished;  // step, scenario
  static inline PerWorld<Event<Text>> OnPracticeStarted;         // hero id
  static inline PerWorld<Event<Text>> OnCloudScriptExecuted;
  static inline PerWorld<Event<>> OnTesselDisconnected;
  static inline PerWorld<Event<>> OnTesselReconnected;
  static inline PerWorld<Event<>> OnVideoRecordingStarted;
  static inline PerWorld<Event<>> OnVideoRecordingFinished;
  static inline PerWorld<Event<>> OnPlayerUsedGameplayEmote;
  static inline PerWorld<Event<Text, int, float>> OnLeaderboardRewardClaimed;  // leaderboard, top rank, top percentage
  static inline PerWorld<Event<Text, Text, Text>> OnSupportMessageSent;        // section, e-mail, message
  static inline PerWorld<Event<>> OnTeamMessageSent;
  static inline PerWorld<Event<Text, Text>> OnMissionFinished;       // container key, tracker
  static inline PerWorld<Event<Text, Text>> OnMissionRewardClaimed;  // container key, tracker
  static inline PerWorld<Event<Text, Text, Text>> OnMissionReroll;   // container key, "FREE", "GE" or "AD", tracker
  static inline PerWorld<Event<Text, Text, Text>> OnBonusMissionCreated;  // container key, token, tracker
  static inline PerWorld<Event<>> OnKeyTokensRefill;
  static inline PerWorld<Event<>> OnBattlePassBoosted;
};

}  // namespace game
