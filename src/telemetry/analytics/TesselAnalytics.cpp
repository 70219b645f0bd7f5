/*
 * Sends the game's events to the game's own backend as user events. OnCreate subscribes right
 * away, and the listeners put their data into flat lists of keys and values, which LogEvent pairs
 * up and passes to the TesselManager's client. Signing in has two effects of its own: the first
 * one reports where the last session ended, and each one tries to send the device report, which
 * also waits for the consent status to be known. Match results go through MatchReport, as they do
 * for FirebaseManager, but under different keys and with frame rate, ping and matchmaking time
 * added.
 */
#include "telemetry/analytics/TesselAnalytics.h"

#include "backend/client/TesselClient.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "models/TheoreticalItem.h"
#include "models/UserDataModel.h"
#include "net/NetworkTime.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "telemetry/Hear.h"
#include "telemetry/ads/AdImpression.h"
#include "telemetry/ads/AdManager.h"
#include "telemetry/analytics/AnalyticsTracker.h"
#include "telemetry/analytics/MatchReport.h"
#include "telemetry/consent/PrivacyConsent.h"

namespace game {

REGISTER(TesselAnalytics);

namespace {

// Both constants go into the device report as they stand. They are not read from the running
// program, so a change elsewhere does not show up in the report by itself.
constexpr const char* kEngineVersion = "1.0";
constexpr bool kRunsInBackground = false;

int SecondsInScene() { return int(RoundEven(Clock::SinceSceneLoaded())); }
Text UnlessEmpty(const Text& text) { return text.IsEmpty() ? Text() : text; }

// An impression without data is still logged, only with no parameters, so the number of events
// matches the number of impressions heard.
void LogImpression(const char* name, const AdImpression* ad) {
  if (!ad) return TesselAnalytics::LogEvent(name);
  TesselAnalytics::LogEvent(name, {"source", UnlessEmpty(ad->source), "placement", UnlessEmpty(ad->placement),  //
                                   "currency", UnlessEmpty(ad->currencyCode),                                   //
                                   "precision", int(ad->precision), "value", ad->value});
}

// Takes the last of the latest purchases, as FirebaseManager does, but has no separate event for
// free items: they show by their price. The claimed items travel as one JSON text.
void LogPurchase(const tessel::PurchaseItemResponse* response) {
  if (response->latestPurchases.IsEmpty()) return;
  const PurchaseRecord& record = *response->latestPurchases.Last();
  TesselAnalytics::LogEvent("store_item_purchase", {"Store Id", record.storeId, "Currency", record.currency,  //
                                                    "Price", record.price,                                    //
                                                    "Claimed Items", ToJson(response->claimedItems)});
}

// Both times are rounded to one decimal, so 83.46 goes out as 83.5.
void LogExitPoint(const ExitPoint& state) {
  TesselAnalytics::LogEvent("last_session_exit_point",
                            {"Gameplay State", state.gameplayState, "Mode", state.modeId, "Scene", state.scene,  //
                             "Time Elapsed", Tools::Round(state.timeSinceLevelLoad, 1),                          //
                             "Startup Time Elapsed", Tools::Round(state.realtimeSinceStartup, 1)});
}

}  // namespace

// Even places of the list hold keys and odd places their values: with "Level" at 0 and 5 at 1, the
// parameter Level is 5. The list is checked and paired before the manager is looked for, so a
// malformed one is logged as an error even when nothing could be sent.
void TesselAnalytics::LogEvent(const Text& eventName, const std::vector<Item>& bodyKeyValues) {
  // An odd count means that a key or a value was left out somewhere, and every pair after the gap
  // would be shifted, so the whole event is dropped.
  if (bodyKeyValues.size() % 2 != 0) return Log::Error("Request body key values should be in pairs");
  auto parameters = Value::Object::Empty();
  for (size_t i = 0; i < bodyKeyValues.size(); i += 2) {
    Text key = bodyKeyValues[i].value.ToText();
    const Value& value = bodyKeyValues[i + 1].value;
    // A pair with an empty key or a null value is left out on its own, and the rest of the event
    // still goes.
    if (!key.IsEmpty() && !value.IsNull()) parameters.Set(key, value);
  }
  // Without a manager the event is dropped silently. It is not kept for a later attempt.
  if (!TesselManager::HasInstanceCheck()) return;
  // Past the events' module, whose failures open a pop-up: this one's are for the log alone.
  TesselManager::Inst()->Client->Request(
      tessel::LogUserEventRequest{.name = eventName, .parameters = std::move(parameters)}, {}, {});
}

// ---- What it hears

void TesselAnalytics::OnCreate() {
  HearOfProgress();
  HearOfEconomy();
  HearOfFirstSteps();
  HearOfOthers();
  GameEvents::OnBackendAuthenticated->Add(this, &TesselAnalytics::OnBackendAuthenticated);
  // The device report needs both a sign-in and a known consent status, and either may come last.
  // So both events lead to the same method, which checks for itself whether all is ready.
  Hear(this, PrivacyConsent::OnConsentStatusChanged, [this](ConsentStatus) { ReportDeviceOnce(); });
}

void TesselAnalytics::HearOfProgress() {
  GameEvents::OnMatchResultReceived->Add(this, &TesselAnalytics::OnMatchResultReceived);
  // The rating is rounded to two decimals and sent as text: 4.126 becomes 4.13.
  Hear(this, GameEvents::OnMatchRated, [](const MatchResultMessage*, float rating) {
    LogEvent("player_rated_the_match", {"User Rating", ToText(Tools::Round(rating, 2))});
  });
  Hear(this, GameEvents::OnHeroUnlocked, [](Text hero) { LogEvent("hero_unlocked", {"Hero Id", hero}); });
  // The level sent is one above the number the event carries, so 4 goes out as 5.
  Hear(this, GameEvents::OnHeroUpgraded, [](Text hero, int level) {
    LogEvent("hero_upgraded", {"Hero Id", hero, "Level", level + 1});
  });
  Hear(this, GameEvents::OnBonusMissionCreated, [](Text container, Text token, Text tracker) {
    LogEvent("bonus_mission_created", {"container", container, "token", token, "tracker", tracker});
  });
  Hear(this, GameEvents::OnMissionReroll, [](Text container, Text token, Text tracker) {
    LogEvent("mission_reroll", {"container", container, "token", token, "tracker", tracker});
  });
}

void TesselAnalytics::HearOfEconomy() {
  Hear(this, GameEvents::OnChestBonusClaimed, [](Token token, Text chest) {
    LogEvent("chest_bonus_claimed", {"token", token, "chest", chest});
  });
  // The price is sent as it comes, and a free spin keeps its token here, whereas FirebaseManager
  // replaces the token's name with FREE.
  Hear(this, GameEvents::OnWheelspinPurchase, [](Token token, int price) {
    LogEvent("wheelspin_purchase", {"token", token, "price", price});
  });
  Hear(this, GameEvents::OnChestOpened, [](Text chest, auto*) { LogEvent("chest_opened", {"id", chest}); });
  Hear(this, GameEvents::OnRewardedAdImpression, [](auto* ad) { LogImpression("rewarded_ad_impression", ad); });
  Hear(this, GameEvents::OnInterstitialAdImpression, [](auto* ad) { LogImpression("interstitial_ad_impression", ad); });
  Hear(this, GameEvents::OnItemPurchased, &LogPurchase);
}

void TesselAnalytics::HearOfFirstSteps() {
  Hear(this, GameEvents::OnTutorialStarted, [] { LogEvent("tutorial_started"); });
  Hear(this, GameEvents::OnTutorialStep, [](int step) { LogEvent("tutorial_step", {"Step", step}); });
  // The time elapsed is counted from the loading of the current scene, in whole seconds, so it
  // measures the tutorial only from that point and not from the tutorial_started event.
  Hear(this, GameEvents::OnTutorialSkipped, [] { LogEvent("tutorial_skipped", {"Time Elapsed", SecondsInScene()}); });
  Hear(this, GameEvents::OnTutorialFinished, [] { LogEvent("tutorial_finished", {"Time Elapsed", SecondsInScene()}); });
  Hear(this, GameEvents::OnFTUE_StepFinished, [](int index, Text id) {
    LogEvent("ftue_step_finished", {"Index", index, "id", id});
  });
}

void TesselAnalytics::HearOfOthers() {
  Hear(this, GameEvents::OnFriendAdded, [](Text id) { LogEvent("friend_added", {"Friend Id", id}); });
  Hear(this, GameEvents::OnFriendRemoved, [](Text id) { LogEvent("friend_removed", {"Friend Id", id}); });
  Hear(this, GameEvents::OnFriendInviteShared, [] { LogEvent("friend_invite_shared"); });
  Hear(this, GameEvents::OnGroupInviteShared, [] { LogEvent("group_invite_shared"); });
  Hear(this, GameEvents::OnFriendInviteLinkClicked, [](Text id) {
    LogEvent("friend_invite_link_clicked", {"Friend Id", id});
  });
  // The text that comes with a group link is not passed on, unlike the id of a friend link above.
  Hear(this, GameEvents::OnGroupInviteLinkClicked, [](Text) { LogEvent("group_invite_link_clicked"); });
}

// Gives up where MatchReport::Of gives nothing, so tutorial and practice matches are absent here
// just as they are in FirebaseManager.
void TesselAnalytics::OnMatchResultReceived(const MatchResultMessage* result) {
  std::optional<MatchReport> match = MatchReport::Of(*result);
  if (!match) return;
  // Only the frame rates need the tracker itself; its counters are static and can be read without
  // it. A frame rate of 0 may therefore mean that there was no tracker.
  Ref<AnalyticsTracker> tracker = AnalyticsTracker::Inst();
  // clang-format off
  std::vector<Item> body = {
      "Type", match->type,
      "Result", match->result,
      "Mode", match->mode,
      "Scene", match->scene,
      "Score", match->score,
      "Best Player", match->isBestPlayer,
      "\u041A\u041E", *AnalyticsTracker::MatchKOCount,  // Cyrillic letters that look like KO
      "Got \u041A\u041E", *AnalyticsTracker::MatchGotKOCount,
      "Kills", *AnalyticsTracker::MatchKillCount,
      "Got Killed", *AnalyticsTracker::MatchGotKilledCount,
      "Hero Id", match->heroId,
      "Hero Trophies", match->heroTrophies,
      "Hero Level", match->heroLevel,
      "Total Trophies", match->totalTrophies,
      "Avg ping", net::NetworkTime::GetAvgPing(),
      "Avg FPS", tracker ? tracker->GetAvgFPS() : 0,
      "Min FPS", tracker ? tracker->GetMinFPS() : 0,
      "Matchmaking duration", *AnalyticsTracker::MatchmakingDuration,
      "Match duration", match->duration,
      "Real Players", match->realPlayers,
      "Friend Players", match->friendPlayers};
  // clang-format on
  if (match->hasTeams)
    body.insert(body.end(), {"Team Score", match->teamScore, "Opposite Team Score", match->oppositeTeamScore});
  LogEvent("match_finished", body);
}

// ---- Signing in

void TesselAnalytics::OnBackendAuthenticated() {
  // The exchange yields the old value and sets the flag in one step, so the exit point is logged
  // at the first sign-in only. At a later one, LastGameState might already describe the present
  // session, since the tracker saves whenever the game is put away. If nothing was saved, nothing
  // is logged.
  if (!std::exchange(isAuthenticated, true))
    if (Shared<ExitPoint> state = AnalyticsTracker::LastGameState) LogExitPoint(*state);
  ReportDeviceOnce();
}

// Whether a new player has to consent is known only in the menu: the report waits for that.
void TesselAnalytics::ReportDeviceOnce() {
  if (!isAuthenticated || deviceInfoReported || PrivacyConsent::GetStatus() == ConsentStatus::Unknown) return;
  // Set before the advertising id is asked for, because the answer may arrive later and another
  // sign-in or change of consent in the meantime would otherwise send a second report.
  deviceInfoReported.SetValue(true);
  // Where consent is required the id is left empty and never requested, and the report goes out at
  // once. Otherwise LogDeviceInfo is the callback that receives the id.
  ConsentChoices::IsRequired() ? LogDeviceInfo({}) : AdManager::GetAdvertisingID(&LogDeviceInfo);
}

// The platform is the first word of the system's name, so a system called "Android 14" gives
// Android, while the full name goes out as OperatingSystem.
void TesselAnalytics::LogDeviceInfo(const Text& advertisingId) {
  const DeviceFacts& device = *Device::Facts;
  // clang-format off
  LogEvent("device_info", {
      "Platform", device.system.Split(' ').front(),  // of the log-in's platforms none is this one
      "AdvertisingId", advertisingId,
      "GraphicsMultiThreaded", device.graphics.isMultiThreaded,
      "GraphicsType", device.graphics.type,
      "TargetFrameRate", Clock::FrameRate(),
      "KadraVersion", kEngineVersion,
      "RunInBackground", kRunsInBackground,
      "DeviceModel", device.model,
      "DeviceType", device.type,
      "DeviceUniqueId", device.id,
      "OperatingSystem", device.system,
      "GraphicsDeviceId", device.graphics.id,
      "GraphicsDeviceName", device.graphics.name,
      "GraphicsMemorySize", device.graphics.memoryMb,
      "GraphicsShaderLevel", device.graphics.shaderLevel,
      "SystemMemorySize", device.memoryMb,
      "ProcessorCount", device.processorCount,
      "ProcessorFrequency", device.processorMhz,
      "ProcessorType", device.processor,
      "SupportsAccelerometer", device.hasAccelerometer,
      "SupportsGyroscope", device.hasGyroscope,
      "SupportsLocationService", device.hasLocation});
  // clang-format on
}

}  // namespace game
