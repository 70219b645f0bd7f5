/*
 * Checks that what happens in the game is told to the backend and to the analytics service, each
 * with its own event names, keys and kinds of values. Tests that compare the two begin with
 * EnterAndForget, which drops what signing in has sent, then raise game events and compare lines.
 * AtBackend waits for its lines, because they travel as requests, while AtService takes what is
 * there. Both empty their lists, so each look must be complete before the next event.
 */
#include <regex>

#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/protocol/Economy.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/MatchHost.h"
#include "match/session/PracticeRoomManager.h"
#include "models/TitleSettings.h"
#include "models/TrophyRoad.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/data/FirstSteps.h"
#include "online/data/Title.h"
#include "online/social/TesselTeams.h"
#include "telemetry/Watched.h"
#include "telemetry/ads/AdImpression.h"
#include "telemetry/ads/AdManager.h"
#include "telemetry/analytics/AnalyticsTracker.h"
#include "telemetry/analytics/TesselAnalytics.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct AnalyticsTest : Watched {
  AnalyticsTest() { Backend().rules.titleData.Remove("missions"); }  // whichever are drawn might finish on the way

  // Listening starts before the sign-in, so that its events land in the list which is then thrown
  // away.
  void EnterAndForget() {
    Overhear(Backend());
    Enter();
    AtBackend(1);
    AtService();
  }
  void AwaitActiveMatch() {
    // The arena loads over several frames, and until then there is no manager to ask.
    Await(
        [] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
  }
  static void RaiseResult() {
    // Lives only until this returns, so listeners have to be done with it within the raise.
    MatchResultMessage result;
    result.rewards.Add({.playerId = LocalPlayerInfo::PlayerID()});
    GameEvents::OnMatchResultReceived->Raise(&result);
  }
};

TEST_F(AnalyticsTest, SigningInIsToldOnce) {
  ExitPoint left{.gameplayState = GameplayState::InProgress, .scene = "Rooftop", .timeSinceLevelLoad = 12.46f};
  // Stored before signing in, as if left by an earlier run, because the sign-in is what sends it
  // on.
  ExitPoint::Last.SetValue(Shared<ExitPoint>::Make(left));
  Enter();
  // Nothing is overheard in this test, so the events reach the backend's own table and can be read
  // from there.
  auto kept = [this](const Text& name) {
    auto rows = Backend().store.Query("SELECT parameters FROM events WHERE name = ?", {name});
    List<Text> all;
    while (rows.Next()) all.Add(rows.TextAt(0));
    return all;
  };
  Await([&] { return !kept("device_info").IsEmpty(); });
  EXPECT_TRUE(kept("device_info")[0].StartsWith(R"({"Platform":"Linux","AdvertisingId":"0000)"));
  Lines told = AtService();
  EXPECT_TRUE(told[0].starts_with("app_version_installed value=\""));
  for (const char* name : {"log_in", R"(screen_shown screen_kind="Menu" screen="Start")", "menu_scene_ready"})
    EXPECT_EQ(std::ranges::count(told, name), 1) << name;
  EXPECT_EQ(services::LocalAnalytics::Current->userId, LocalPlayerInfo::PlayerID());

  GameEvents::OnBackendAuthenticated->Raise();
  // A marker: once it is stored, a device_info sent a second time by the line above would have
  // been stored as well.
  TesselAnalytics::LogEvent("last");
  Await([&] { return !kept("last").IsEmpty(); });
  EXPECT_EQ(kept("device_info").Count(), 1);
  // The 12.46 seconds are told as 12.5.
  EXPECT_EQ(kept("last_session_exit_point"),
            List<Text>{
                R"({"Gameplay State":"InProgress","Scene":"Rooftop","Time Elapsed":12.5,"Startup Time Elapsed":0.0})"});
}

TEST_F(AnalyticsTest, EachPathHasItsOwnNamesAndKinds) {
  EnterAndForget();
  // The service hears of it at the second of the three impressions below, and the third adds
  // nothing.
  Title::Settings->Analytics.Value->engagedWithRewardedAds = 2;
  tessel::PurchaseItemResponse bought;
  bought.claimedItems = List<Shared<TheoreticalItem>>::Empty();
  for (float price : {0.f, 2.5f}) {
    // The list keeps the free purchase when the second is added. Each raise still yields one line,
    // so only the newest entry is told. At the service, price 0 gives free_item_claimed and 2.5
    // gives item_purchased.
    bought.latestPurchases.Add(Shared<PurchaseRecord>::Make(PurchaseRecord{7, StoreCurrency::GE, price}));
    GameEvents::OnItemPurchased->Raise(&bought);
  }
  AdImpression ad{.source = "", .placement = "wheelspin", .precision = PrecisionType::Floor, .value = 2000};
  // Without an impression, the backend still gets the event, but with no values.
  for (const AdImpression* impression : {&ad, (AdImpression*)nullptr, (AdImpression*)nullptr})
    GameEvents::OnRewardedAdImpression->Raise(impression);
  // The raised 2 becomes level 3, a number, for the backend, but stays "2", a text, for the
  // service.
  GameEvents::OnHeroUpgraded->Raise("h_wolf", 2);
  // At price 0 the service is told FREE instead of the token, while the backend gets GE and the
  // price.
  GameEvents::OnWheelspinPurchase->Raise(Token::GE, 0);
  // The service gets the token within the event's name, the backend as a value.
  GameEvents::OnChestBonusClaimed->Raise(Token::AD, Text());
  GameEvents::OnMatchRated->Raise(nullptr, 0.125f);
  TrophyRoadRewardItem reward = *Title::TrophyRoad->Value->items[2];
  GameEvents::OnTrophyRoadItemClaimed->Raise(&reward);
  ExpectLine("Request body key values should be in pairs");
  // A key without a value: the error is logged and the event isn't sent.
  TesselAnalytics::LogEvent("odd", {"key"});
  // The pair with the empty key and the one with the null value are left out, and a float arrives
  // as a double.
  TesselAnalytics::LogEvent("kinds", {"", 1, "byte", uint8_t(2), "none", nullptr, "float", 0.5f});

  // Ten lines: the odd event is dropped, and the trophy road item is told to the service alone.
  EXPECT_EQ(AtBackend(10),
            (Lines{R"(store_item_purchase Store Id=7 Currency="GE" Price=0.0D Claimed Items="[]")",
                   R"(store_item_purchase Store Id=7 Currency="GE" Price=2.5D Claimed Items="[]")",
                   R"(rewarded_ad_impression placement="wheelspin" precision=-1 value=2000L)", "rewarded_ad_impression",
                   "rewarded_ad_impression", R"(hero_upgraded Hero Id="h_wolf" Level=3)",
                   R"(wheelspin_purchase token="GE" price=0)", R"(chest_bonus_claimed token="AD")",
                   R"(player_rated_the_match User Rating="0.12")", "kinds byte=2B float=0.5D"}));
  EXPECT_EQ(AtService(),
            (Lines{"free_item_claimed store_id=7L", R"(item_purchased store_id=7L currency_name="GE" value="2.5")",
                   "engaged_with_rewarded_ads value=2L", R"(hero_upgraded id="h_wolf" level="2")",
                   R"(wheelspin_purchase token="FREE" value=0L)", "chest_bonus_claimed_AD",
                   "trophy_road_item_claimed index=2L itemId=\"" + reward.id.Str() + "\" total_trophies=0L"}));
}

TEST_F(AnalyticsTest, AWatchedAdvertisementIsToldToBoth) {
  EnterAndForget();
  Title::Settings->Analytics.Value->engagedWithRewardedAds = 1;
  Rewarded& slot = AdManager::Inst()->Service->Rewarded();
  Await([&] { return slot.IsAvailable.Value(); });
  slot.Show({}, "wheelspin");
  // This wait also lets the advertisement run, so the service has its line by the time it is
  // asked.
  EXPECT_TRUE(AtBackend(1)[0].starts_with(R"(rewarded_ad_impression source="Local" placement="wheelspin" currency=)"));
  EXPECT_EQ(AtService(), Lines{"engaged_with_rewarded_ads value=1L"});
}

TEST_F(AnalyticsTest, AMatchIsToldToBoth) {
  EnterAndForget();
  Title::Settings->Analytics.Value->engagedWithGameplay = 1;
  // The ticket is 1500 seconds old, but the duration is told as 999.0, the most that is reported.
  auto ticket = Shared<tessel::Ticket>::Make(tessel::Ticket{.timestamp = Clock::UtcMs() - 1'500'000});
  Session().Client->Matchmaker->OnTicketUnassigned.Raise(ticket);
  MatchHost::Inst()->preferredArenas = {"Rooftop"};
  MatchHost::Inst()->StartMatch("brawl");
  AwaitActiveMatch();
  Run(1.1);
  EXPECT_EQ(Named(AtService(), "match_started"), R"(match_started id="Brawl" scene_name="Rooftop")");
  // Pausing stores the state of the game, from which a later start can tell where the last run
  // ended.
  App::OnPaused->Raise(true);
  App::OnPaused->Raise(false);
  EXPECT_TRUE(
      Preferences::GetText("last_game_state").StartsWith(R"({"gameplayState":4,"scene":"Rooftop","modeId":"Brawl",)"));

  Ref<PlayerData> own = PlayerData::FindById(LocalPlayerInfo::PlayerID());
  // He stands in both places here, which counts as one КО and not as a Got КО. The two that
  // follow, with nobody in the first place, make the Got КО 2.
  ModeEventsBase::OnPlayerKnockedOut->Raise({own, own});
  ModeEventsBase::OnPlayerKnockedOut->Raise({nullptr, own});
  ModeEventsBase::OnPlayerKnockedOut->Raise({nullptr, own});
  // Told as 10, without the half.
  own->SetScore(10.5f);
  *FirstSteps::TutorialMatch = own.Get();
  // The tutorial match is set only around this call, so that FinishMatch below runs without it.
  RaiseResult();
  *FirstSteps::TutorialMatch = nullptr;
  int finished = 0;
  GameEvents::OnMatchFinished->Add([&](GameplayMode) { ++finished; });
  ModeManagerBase::Inst()->FinishMatch();

  // Checks only the last line, as the service has another before it, and hands all of them back to
  // be counted.
  auto fits = [](const Lines& lines, const char* pattern) {
    EXPECT_TRUE(std::regex_match(lines.back(), std::regex(pattern))) << lines.back();
    return lines;
  };
  // The letters in КО are Cyrillic, here and in the service's line, and Latin ones would not
  // match. Patterns stand where the values differ from run to run.
  Lines atBackend = fits(
      AtBackend(1),
      R"(match_finished Type="Offline" Result="Won" Mode="Brawl" Scene="Rooftop" Score=10 )"
      R"(Best Player=true КО=1 Got КО=2 Kills=0 Got Killed=0 Hero Id="h_\w+" Hero Trophies=0 Hero Level=\dB Total Trophies=\d+ )"
      R"(Avg ping=\d+ Avg FPS=\d\d Min FPS=\d\d Matchmaking duration=999.0D Match duration=\d+.0D Real Players=1 )"
      R"(Friend Players=0 Team Score=1\d Opposite Team Score=\d)");
  // The same match with underscores for blanks, long numbers and "True" as a text. Ping, frame
  // rates and the matchmaking time are missing.
  Lines atService = fits(
      AtService(),
      R"(match_finished Type="Offline" Result="Won" Mode="Brawl" Scene="Rooftop" Score=10L )"
      R"(Best_Player="True" КО=1L Got_КО=2L Kills=0L Got_Killed=0L Hero_Id="h_\w+" Hero_Trophies=0L Hero_Level=\dL )"
      R"(Total_Trophies=\d+L Match_duration=\d+.0D Real_Players=1L Friend_Players=0L Team_Score=1\dL Opposite_Team_Score=\dL)");
  EXPECT_EQ(atBackend.size(), 1);
  EXPECT_EQ(atService.size(), 2);
  EXPECT_EQ(atService[0], "engaged_with_gameplay value=1L");
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(Preferences::GetInt("difficulty_index", -1), 0) << "a newcomer's";
  EXPECT_TRUE(Files::ReadText("analytics.jsonl").Contains(R"({"event":"match_finished")"));
}

TEST_F(AnalyticsTest, ATeamIsNotedOnlyWithSomebodyInIt) {
  Enter();
  Session().Teams->Create({});
  Await([&] { return bool(Session().Teams->Current); });
  EXPECT_TRUE(AnalyticsTracker::GameState::Cretae().teamId.IsAbsent());
  // Put straight into the local list, since it is only the count that matters here. With the
  // leader alone, the team's id was absent.
  for (const char* member : {"kim", "lou"}) Session().Teams->Current->Members.Add(member);
  // The pause notes the state, and the return ends it again, so the test leaves the game running.
  for (bool isPaused : {true, false}) App::OnPaused->Raise(isPaused);
  Shared<ExitPoint> left = AnalyticsTracker::LastGameState;
  EXPECT_EQ(left->teamId, Session().Teams->Current->GroupId);
  EXPECT_TRUE(left->gameplayState == GameplayState::Idle && left->modeId.IsAbsent());
}

TEST_F(AnalyticsTest, PracticeIsNoMatch) {
  EnterAndForget();
  *PracticeRoomManager::SelectedHero = "h_wolf";
  PracticeRoomManager::LoadScene({});
  AwaitActiveMatch();
  // The same result as in a real match, which must leave neither of the two preferences behind.
  RaiseResult();
  EXPECT_EQ(AtService(),
            (Lines{R"(screen_shown screen_kind="Menu" screen="PracticeRoom")", R"(practice_start id="h_wolf")"}));
  EXPECT_FALSE(Preferences::Has("difficulty_index") || Preferences::Has("matches_started_count"));
}

TEST_F(AnalyticsTest, TroubleStaysOutOfThePlayersSight) {
  EnterAndForget();
  Backend().trouble.refused = 1;
  // Earlier errors may be in the list already, so the wait is for one more. Only when the failure
  // has been logged does it mean something that no pop-up is open.
  size_t known = lines.size();
  ExpectLine("");
  GameEvents::OnGroupInviteShared->Raise();
  Await([&] { return lines.size() > known; });
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  Backend().trouble.refused = 0;

  AtService();
  // Raised at 0, 5 and 10 seconds. At 24.5 nothing has been told, at 25.5 one line has: about 15
  // quiet seconds after the last, the three count as one.
  for (int i = 0; i < 3; ++i) GameEvents::OnTesselDisconnected->Raise(), Run(5);
  Run(9.5);
  EXPECT_EQ(AtService(), Lines{});
  Run(1);
  EXPECT_EQ(AtService(), Lines{"tessel_disconnected"});
}

TEST_F(AnalyticsTest, AServiceThatIsNotThereHearsNothing) {
  // Set before Enter, since the service is first called on the way in. After that one failure,
  // nothing more is sent to it.
  services::LocalAnalytics::Current->FailNext(1);
  ExpectLine("Could not resolve all Firebase dependencies: Unavailable");
  Enter();
  EXPECT_EQ(AtService(), Lines{});
}

TEST_F(TestWorld, TheWorstFiftiethOfTheSecondsIsTheLowestFrameRate) {
  auto* tracker = Add<AnalyticsTracker>();  // without a session
  // An empty history gives 0 for both, with no division by its length.
  EXPECT_EQ(tracker->GetMinFPS() + tracker->GetAvgFPS(), 0);
  // Of 50 seconds, one fiftieth is a single one, the 10. With 51 it is rounded up to two, and the
  // mean of 10 and 31, 20.5, is cut to 20.
  tracker->FpsHistory = {10, 31};
  while (tracker->FpsHistory.Count() < 50) tracker->FpsHistory.Add(60);
  EXPECT_EQ(tracker->GetMinFPS(), 10);
  tracker->FpsHistory.Add(60);
  EXPECT_EQ(tracker->GetMinFPS(), 20);
  // Long enough to push out the values set by hand: the history keeps the last 300, and the
  // average is then that of the test's own frames.
  Run(310);
  EXPECT_EQ(tracker->FpsHistory.Count(), 300);
  EXPECT_NEAR(tracker->GetAvgFPS(), 50, 1);
}

}  // namespace
}  // namespace game
