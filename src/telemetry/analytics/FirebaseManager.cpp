/*
 * Turns the game's events into events for the analytics service. OnFirstFrame asks the service for
 * its state, and only the answer Available leads to Init, which sets the service up and then lets
 * the HearOf methods subscribe, so nothing that happens earlier is reported from here. Events go
 * out through Report, after small helpers have shaped their parameters. Matches and rewarded ads
 * also raise counters kept between runs, and a further event goes out when a counter reaches its
 * threshold. The figures of a finished match come from MatchReport and from the counters in
 * AnalyticsTracker.
 */
#include "telemetry/analytics/FirebaseManager.h"

#include "backend/client/modules/Matchmaker.h"
#include "backend/protocol/Economy.h"
#include "engine/world/Device.h"
#include "foundation/time/TaskMaster.h"
#include "menu/shell/MenuManager.h"
#include "models/TheoreticalItem.h"
#include "models/TitleSettings.h"
#include "models/TrophyRoad.h"
#include "net/NetworkServer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "services/Analytics.h"
#include "services/SocialLogin.h"
#include "telemetry/Hear.h"
#include "telemetry/analytics/AnalyticsTracker.h"
#include "telemetry/analytics/MatchReport.h"

namespace game {

REGISTER(FirebaseManager);

using services::Analytics;

namespace {

// Parameter keys and screen classes as the service receives them. A changed spelling would start a
// new parameter there instead of continuing the old one.
constexpr const char *TIME_ELAPSED_CUSTOM_METRIC = "time_elapsed", *CURRENCY_NAME = "currency_name", *ID = "id",
                     *ITEM_ID = "item_id", *STORE_ID = "store_id", *LEVEL = "level", *SCENE_NAME = "scene_name",
                     *VALUE = "value", *SCREEN_CLASS_MENU = "Menu", *SCREEN_CLASS_GAMEPLAY = "Gameplay";
constexpr double kSessionTimeout = 60, kConnectionNoticeDelay = 15;
// The two connection notices need different ids: under a shared one, a reconnect soon after a
// disconnect would count as part of the same burst and one of the two would go unreported.
constexpr int kDisconnectedTask = 154563127, kReconnectedTask = 254563127;
// A price below this counts as free, which spares a comparison of a fractional number with an
// exact zero.
constexpr float kLowestPrice = 0.0001f;

// The service knows texts, doubles and these.
int64_t Int(int value) { return value; }
Text NameOf(auto member) { return EnumText(member); }

void Report(const Text& name, const Value::Object& parameters = {}) { Analytics::Inst().LogEvent(name, parameters); }
// Makes a listener that drops whatever arguments its event carries, so it fits an event of any
// signature. It keeps the pointer and not a copy of the text, so the name has to be a literal or
// live as long as the listener.
auto Plain(const char* name) {
  return [name](auto&&...) { Report(name); };
}
// Like Plain, but for events whose first argument is an id: that one is sent and the rest are
// dropped.
auto WithId(const char* name) {
  return [name](Text id, auto&&...) { Report(name, {{ID, id}}); };
}

// Expects the title's settings to be loaded. They are looked up at each call, so a threshold is
// the one in force when the player's counter goes up.
const AnalyticsSettings& Thresholds() { return *Title::Settings->Analytics.Value; }
// Raises the counter and reports on the one call that lands exactly on the threshold. With a
// threshold of 3, the first two calls are silent, the third reports the value 3, and the fourth is
// silent again because 4 no longer equals 3. The counter goes on rising afterwards.
void CountTowards(const char* conversion, const PersistentInt& counter, int threshold) {
  counter.SetValue(counter + 1);
  if (counter == threshold) Report(conversion, {{VALUE, Int(counter)}});
}

void ReportScreen(const char* screenClass, const Text& name) {
  Report(Analytics::kScreenView, {{Analytics::kScreenClass, screenClass}, {Analytics::kScreenName, name}});
}

// Runs at each sign-in to the backend. The scene is reported here as well because the listener in
// HearOfSession hears only changes of scene, and the one already open at sign-in brings no such
// change.
void ReportLogIn() {
  Report(Analytics::kLogin);
  Analytics::Inst().SetUserId(LocalPlayerInfo::PlayerID());
  if (services::SocialLogin::Inst().IsLoggedIn()) {
    Analytics::Inst().SetProperty(Analytics::kSignUpMethod, "facebook");
    Report("account_attached", {{VALUE, "facebook"}});
  }
  ReportScreen(SCREEN_CLASS_MENU, Scenes::ActiveName());
}

// Sends how long ago the ticket was stamped, to a tenth of a second: 12.34 becomes 123.4, is
// rounded to 123 and goes out as 12.3. Without a ticket there is nothing to measure and no event.
void ReportMatchCreated(const Shared<tessel::Ticket>& ticket) {
  if (!ticket) return;
  Report("match_created",
         {{TIME_ELAPSED_CUSTOM_METRIC, RoundEven(TesselTime::SecondsSince(ticket->timestamp) * 10) / 10}});
}

// Only the last of the latest purchases is reported, however many the response holds. The price
// goes out as text, not as a number.
void ReportPurchase(const tessel::PurchaseItemResponse* response) {
  if (response->latestPurchases.IsEmpty()) return;
  const PurchaseRecord& record = *response->latestPurchases.Last();
  if (record.price < kLowestPrice) return Report("free_item_claimed", {{STORE_ID, Int(record.storeId)}});
  Report("item_purchased",
         {{STORE_ID, Int(record.storeId)}, {CURRENCY_NAME, NameOf(record.currency)}, {VALUE, ToText(record.price)}});
}

// Names just the first of the claimed items, even if there are several, and an empty text if there
// are none. Whether the pass is premium shows in the event's name, not in a parameter.
void ReportPassItem(bool isPremium, int index, const List<Shared<TheoreticalItem>>* items) {
  Text first = items->IsEmpty() ? Text() : items->First()->id;
  Report(isPremium ? "premium_pass_item_claimed" : "free_pass_item_claimed",
         {{"index", Int(index)}, {"itemId", first}});
}

// Finds the reward's place on the road by comparing contents, since comparing addresses would
// never match a copy. Places count from 0, and -1 means that no item of the road equals the
// reward. Empty entries of the road are skipped but still take up a place.
void ReportRoadItem(const TrophyRoadRewardItem* reward) {
  const auto& road = Title::TrophyRoad->Value->items;
  // The backend's answer holds a copy of the road's item.
  auto place = std::ranges::find_if(road, [&](const auto& item) { return item && Same(*item, *reward); });
  int trophies = TesselManager::HasInstanceCheck() ? TesselManager::Inst()->User->TotalTrophies() : 0;
  Report("trophy_road_item_claimed", {{"index", Int(place == road.end() ? -1 : int(place - road.begin()))},
                                      {"itemId", reward->id},
                                      {"total_trophies", Int(trophies)}});
}

// Gives 0 both for an empty container and when nobody has set CountMissions, so a 0 in the data
// does not tell the two apart.
int64_t MissionsLeftIn(const Text& container) {
  return *FirebaseManager::CountMissions ? (*FirebaseManager::CountMissions)(container) : 0;
}

}  // namespace

// The answer comes through a callback, so Init may run later than the first frame. With any status
// but Available the error is logged and no listener is added.
void FirebaseManager::OnFirstFrame() {
  Analytics::Inst().Check({this, [this](Analytics::Status status) {
                             if (status == Analytics::Status::Available) return Init();
                             Log::Error(Format("Could not resolve all Firebase dependencies: {0}", NameOf(status)));
                           }});
}

void FirebaseManager::Init() {
  Analytics::Inst().SetCollection(true);
  Analytics::Inst().SetSessionTimeout(kSessionTimeout);
  // The flag is stored, so later runs skip this block and the property keeps the version that was
  // running when it was first set, not the current one.
  if (!InstallVersionReported) {
    InstallVersionReported.SetValue(true);
    Analytics::Inst().SetProperty("install_version", Device::Facts->version);
    Report("app_version_installed", {{VALUE, Device::Facts->version}});
  }
  HearOfMatches();
  HearOfEconomy();
  HearOfProgress();
  HearOfFirstSteps();
  HearOfOthers();
  HearOfSession();
}

void FirebaseManager::HearOfSession() {
  Hear(this, GameEvents::OnBackendAuthenticated, &ReportLogIn);
  Hear(this, Scenes::OnActiveChanged, [](Text previous, Text next) {
    ReportScreen(previous.ToLower().Contains("menu") ? SCREEN_CLASS_MENU : SCREEN_CLASS_GAMEPLAY, next);
  });
  // Builds a listener that does not report at once but hands the report to TaskMaster under the
  // given task id, to be sent after the delay.
  auto later = [this](const char* name, int task) {  // a burst of them is one event
    return [=, this] { TaskMaster::AddDelayed({this, Plain(name)}, kConnectionNoticeDelay, task); };
  };
  Hear(this, GameEvents::OnTesselDisconnected, later("tessel_disconnected", kDisconnectedTask));
  Hear(this, GameEvents::OnTesselReconnected, later("tessel_reconnected", kReconnectedTask));
  // The listener is told of both values of the flag, and only the change to ready makes an event.
  auto onMenu = [](bool isReady) {
    if (isReady) Report("menu_scene_ready");
  };
  MenuManager::IsReady->AddListener(Callback<bool>(this, onMenu), true);
}

void FirebaseManager::HearOfMatches() {
  // This subscription is made once, during Init, so the TesselManager has to exist by then for
  // match_created to be reported.
  if (TesselManager::HasInstanceCheck())
    TesselManager::Inst()->Client->Matchmaker->OnMatchCreated.Add({this, &ReportMatchCreated});
  // An active local server marks an offline match, the same test by which MatchReport::Of tells
  // Offline from Online. The event's name carries the difference.
  Hear(this, GameEvents::OnMatchStarted, [](GameplayMode mode) {
    Report(net::NetworkServer::IsActive() ? "match_started" : "online_match_started",
           {{ID, NameOf(mode)}, {SCENE_NAME, Scenes::ActiveName()}});
  });
  GameEvents::OnMatchResultReceived->Add(this, &FirebaseManager::OnMatchResultReceived);
  Hear(this, GameEvents::OnPracticeStarted, WithId("practice_start"));
  Hear(this, GameEvents::OnVideoRecordingStarted, Plain("video_recording_started"));
  Hear(this, GameEvents::OnVideoRecordingFinished, Plain("video_recording_finished"));
}

void FirebaseManager::HearOfEconomy() {
  Hear(this, GameEvents::OnItemPurchased, &ReportPurchase);
  Hear(this, GameEvents::OnChestOpened, WithId("chest_open"));
  // The token becomes part of the event's name, so each kind of token has an event of its own. The
  // item's id is left out altogether when no chest is named.
  Hear(this, GameEvents::OnChestBonusClaimed, [](Token token, Text chest) {
    Report(Format("chest_bonus_claimed_{0}", NameOf(token)),
           chest.IsEmpty() ? Value::Object() : Value::Object{{ITEM_ID, chest}});
  });
  Hear(this, GameEvents::OnDelayedChestSkipTimer, [](Token) {
    Report("delayed_chest_skip", {{CURRENCY_NAME, NameOf(Token::AD)}});
  });
  Hear(this, GameEvents::OnDoubleTheMatchReward, [](Token token) {
    Report("double_match_reward", {{"token", NameOf(token)}});
  });
  // A price below 1 replaces the token's name with FREE: a spin for 0 goes out with the token FREE
  // and the value 0, while one for 5 keeps the name of its token.
  Hear(this, GameEvents::OnWheelspinPurchase, [](Token token, int price) {
    Report("wheelspin_purchase", {{"token", price < 1 ? Text("FREE") : NameOf(token)}, {VALUE, Int(price)}});
  });
  // Each impression counts. The ad's data is not looked at, so it does not matter here whether the
  // event brings any.
  Hear(this, GameEvents::OnRewardedAdImpression, [](const AdImpression*) {
    CountTowards("engaged_with_rewarded_ads", conversionEngagedWithRewardedAds, Thresholds().engagedWithRewardedAds);
  });
}

void FirebaseManager::HearOfProgress() {
  Hear(this, GameEvents::OnHeroUnlocked, WithId("hero_unlocked"));
  // The level is sent as text, unlike the whole numbers that go through Int. A switch to a number
  // would change the parameter's type for the service.
  Hear(this, GameEvents::OnHeroUpgraded, [](Text hero, int level) {
    Report("hero_upgraded", {{ID, hero}, {LEVEL, ToText(level)}});
  });
  Hear(this, GameEvents::OnBattlePassItemClaimed, &ReportPassItem);
  Hear(this, GameEvents::OnTrophyRoadItemClaimed, &ReportRoadItem);
  Hear(this, GameEvents::OnMissionFinished, [](Text container, Text tracker) {
    Report("mission_finished", {{"container", container}, {"trackerId", tracker}});
  });
  // The missions are counted while the event is being raised, so whether the claimed one is still
  // included depends on when its keeper removes it.
  Hear(this, GameEvents::OnMissionRewardClaimed, [](Text container, Text tracker) {
    Report("mission_reward_claimed",
           {{"container", container}, {"trackerId", tracker}, {"container_missions_left", MissionsLeftIn(container)}});
  });
  Hear(this, GameEvents::OnMissionReroll, [](Text container, Text currency, Text tracker) {
    Report("mission_reroll", {{"container", container},
                              {"currency", currency},
                              {"trackerId", tracker},
                              {"container_missions_left", MissionsLeftIn(container)}});
  });
}

void FirebaseManager::HearOfFirstSteps() {
  Hear(this, GameEvents::OnTutorialStarted, Plain("tutorial_started"));
  Hear(this, GameEvents::OnTutorialStep, [](int step) { Report("tutorial_step", {{"step", Int(step)}}); });
  Hear(this, GameEvents::OnTutorialSkipped, Plain("tutorial_skipped"));
  Hear(this, GameEvents::OnTutorialFinished, Plain("tutorial_finished"));
  Hear(this, GameEvents::OnFTUE_StepFinished, [](int index, Text id) {
    Report("ftue_step_finished", {{"index", Int(index)}, {ID, id}});
  });
}

// For the service these events tell only that something happened: Plain drops the ids of friends
// that some of them carry. TesselAnalytics is the one that sends such ids.
void FirebaseManager::HearOfOthers() {
  Hear(this, GameEvents::OnDisplayNameChanged, Plain("display_name_changed"));
  Hear(this, GameEvents::OnFriendInviteShared, Plain("friend_invite_shared"));
  Hear(this, GameEvents::OnFriendInviteLinkClicked, Plain("friend_invite_link_clicked"));
  Hear(this, GameEvents::OnGroupInviteShared, Plain("group_invite_shared"));
  Hear(this, GameEvents::OnGroupInviteLinkClicked, Plain("group_invite_link_clicked"));
  Hear(this, GameEvents::OnFriendIdRequestSent, Plain("friend_id_request_sent"));
  Hear(this, GameEvents::OnFriendInviteAccepted, Plain("friend_invite_accepted"));
  Hear(this, GameEvents::OnFriendInviteDeclined, Plain("friend_invite_declined"));
  Hear(this, GameEvents::OnFriendAdded, Plain("friend_added"));
  Hear(this, GameEvents::OnFriendRemoved, Plain("friend_removed"));
}

// Tutorial and practice matches yield no report, so leaving early also keeps them from counting
// towards engagement. A match with friends raises two counters, the general one and the one for
// friends.
void FirebaseManager::OnMatchResultReceived(const MatchResultMessage* result) {
  std::optional<MatchReport> match = MatchReport::Of(*result);
  if (!match) return;
  CountTowards("engaged_with_gameplay", conversionEngagedWithGameplay, Thresholds().engagedWithGameplay);
  if (match->friendPlayers > 0)
    CountTowards("engaged_matches_with_friends", conversionEngagedMatchesWithFriends,
                 Thresholds().engagedMatchesWithFriends);
  // The knockouts and kills are read from AnalyticsTracker, not from the result message, so this
  // has to run before a new match resets them. Two keys contain Cyrillic letters, and typing the
  // Latin ones instead would start separate parameters.
  Value::Object parameters = {{"Type", match->type},
                              {"Result", match->result},
                              {"Mode", match->mode},
                              {"Scene", match->scene},
                              {"Score", Int(match->score)},
                              {"Best_Player", match->isBestPlayer ? "True" : "False"},
                              {"\u041A\u041E", Int(*AnalyticsTracker::MatchKOCount)},  // Cyrillic letters
                              {"Got_\u041A\u041E", Int(*AnalyticsTracker::MatchGotKOCount)},
                              {"Kills", Int(*AnalyticsTracker::MatchKillCount)},
                              {"Got_Killed", Int(*AnalyticsTracker::MatchGotKilledCount)},
                              {"Hero_Id", match->heroId},
                              {"Hero_Trophies", Int(match->heroTrophies)},
                              {"Hero_Level", Int(match->heroLevel)},
                              {"Total_Trophies", Int(match->totalTrophies)},
                              {"Match_duration", match->duration},
                              {"Real_Players", Int(match->realPlayers)},
                              {"Friend_Players", Int(match->friendPlayers)}};
  // Without teams both keys are absent, which keeps such matches distinct from team matches that
  // ended at zero.
  if (match->hasTeams) {
    parameters.Set("Team_Score", Int(match->teamScore));
    parameters.Set("Opposite_Team_Score", Int(match->oppositeTeamScore));
  }
  Report("match_finished", parameters);
}

}  // namespace game
