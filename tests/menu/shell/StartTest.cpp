/*
 * Follows the way from the first scene to the menu: with login buttons, with outside services that
 * log in by themselves, with silent or refusing ones, and with a backend that is away. StartTest
 * launches nothing by itself, because most of its tests have to prepare services, preferences or
 * the device's language first. Restart stands for closing and reopening the game, so whatever a
 * player finds again after it must come from stored data.
 */
#include "backend/client/modules/Authentication.h"
#include "backend/local/LocalBackend.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Device.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/shell/settings/LocalLanguageObtainer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "services/LocalGamesServices.h"
#include "services/LocalSocialLogin.h"
#include "support/menu/MenuTest.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationPreset.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using services::LocalGamesServices;
using services::LocalSocialLogin;

struct StartTest : MenuTest {
  void AwaitButtons() {
    Await([this] { return bool(Find("LogIn/Guest")); });
  }
  // Objects that outlive scene changes have to be removed first, or the old session would still be
  // there when the first scene loads. Preferences remain, as they do on a real device.
  void Restart() {
    DontDestroyOnLoad::RemoveAll();
    Scenes::Load(0);
    Frame();
    Frame();
  }
  bool IsLoggedIn() { return Session().Client->Auth->IsLoggedIn(); }
  const UserAccountInfo& Account() { return *Session().User->Account.Value; }
};

TEST_F(StartTest, AGuestIsAskedOnceAndAgainAfterSigningOut) {
  Launch();
  AwaitButtons();
  Save("start");
  Tap("LogIn/Guest");
  AwaitMenu();
  Text id = LocalPlayerInfo::PlayerID();

  Restart();
  // The remembered ID is already shown while the start is under way, and no button has to be
  // tapped.
  EXPECT_TRUE(Shows("ID: " + id));
  AwaitMenu();

  NotificationTagManager::UpdateValue(NotificationTag::TeamChatMessage, 2);
  // The reference turns false when the object is destroyed, which proves that signing out ends the
  // session and doesn't just reload the scene.
  Ref<TesselManager> first = &Session();
  Tap("Home/Settings");
  Tap("Sign out");
  TapText("Yes");
  EXPECT_FALSE(first);
  AwaitButtons();
  EXPECT_FALSE(Shows(id));
  Tap("LogIn/Social");
  AwaitMenu();
  EXPECT_NE(LocalPlayerInfo::PlayerID(), id);
  EXPECT_EQ(NotificationTagManager::GetValue(NotificationTag::TeamChatMessage), 0) << "somebody else's";
  Tap("Home/Settings");
  EXPECT_TRUE(Shows("Player ID : " + LocalPlayerInfo::PlayerID()));
}

TEST_F(StartTest, OnlySomebodyElseBeginsAnewAndTheDeviceKeepsItsSettings) {
  Launch();
  AwaitButtons();
  Tap("LogIn/Guest");
  AwaitMenu();
  const Text id = LocalPlayerInfo::PlayerID();
  Localization::Preset()->SetLanguage("es");
  Preferences::SetFloat("Music Volume", -80);
  Preferences::SetInt("quality_level", 1);
  MatchEventsHistory::MatchesFinished.SetValue(3);
  MatchEventsHistory::FinishedTeamMatches->Value.Add({});
  MatchEventsHistory::FinishedTeamMatches->Store();

  // The order matters. The guest login returns to the same player, so his 3 matches stay, and the
  // social login then brings another player, for whom the history is emptied. Language, volume and
  // quality belong to the device and survive both.
  for (auto [button, matches] : {std::pair("LogIn/Guest", 3), {"LogIn/Social", 0}}) {
    Preferences::SetText("owed_rewards", R"([{"playerId":"SOMEBODY","request":{}}])");
    // Forgets the login and goes back to the buttons, but clears no history yet: whether that is
    // needed is known only after the next login.
    Session().Auth->ForgetAndReloadScene();
    AwaitButtons();
    Tap(button);
    AwaitMenu();
    // A count above zero stands for the same player here, so one table value settles both this
    // check and the two on history.
    EXPECT_EQ(LocalPlayerInfo::PlayerID() == id, matches > 0);
    EXPECT_EQ(MatchEventsHistory::MatchesFinished, matches);
    EXPECT_EQ(MatchEventsHistory::FinishedTeamMatches->Value.IsEmpty(), matches == 0);
    EXPECT_TRUE(Preferences::GetText("owed_rewards").Contains("SOMEBODY")) << "it waits for its account";
    EXPECT_EQ(Preferences::GetText("language"), "es");
    EXPECT_TRUE(LocalLanguageObtainer::IsLocalLanguageSet);
    EXPECT_EQ(Preferences::GetFloat("Music Volume"), -80);
    EXPECT_EQ(Preferences::GetInt("quality_level"), 1);
  }
}

TEST_F(StartTest, OutsideServicesNeedNoQuestionAndTheSocialOneComesFirst) {
  LocalGamesServices::Current->account = "Robin";
  Launch();
  AwaitMenu();
  EXPECT_EQ(TextOf("Home/Profile"), "Robin");

  LocalSocialLogin::Current->user = "robin";
  // With a known ID the player stays with his games account, although a social one is there by
  // now. Once the ID is cleared, the social account is tried first and decides who he is, so the
  // games ID is empty.
  for (bool isKnown : {true, false}) {
    if (!isKnown) LocalPlayerInfo::SetPlayerID(nullptr);
    Restart();
    AwaitMenu();
    EXPECT_EQ(Account().facebookId.IsEmpty(), isKnown);
    EXPECT_EQ(Account().playGamesId.IsEmpty(), !isKnown);
  }
}

TEST_F(StartTest, SilentServicesAreLeftBehind) {
  auto& social = *LocalSocialLogin::Current;
  auto& games = *LocalGamesServices::Current;
  // Neither service answers, not even with a refusal, so the start may not wait for them without
  // limit.
  social.NeverAnswer();
  games.NeverAnswer();
  Launch();
  AwaitButtons();
  for (const char* button : {"LogIn/Social", "LogIn/Games"}) {
    Tap(button);
    // The buttons are hidden while a service is being asked and come back by themselves when the
    // wait is over.
    EXPECT_FALSE(Find("LogIn/Guest"));
    AwaitButtons();
    EXPECT_FALSE(UIPopup::Toast()->IsOpen()) << "silence isn't a refusal";
  }
  Tap("LogIn/Guest");
  AwaitMenu();

  // Next time he needs no button, whomever they know by then.
  Text id = LocalPlayerInfo::PlayerID();
  // Both services answer again and know an account, yet the guest's stored ID has to win over
  // them.
  for (services::StandIn* service : {static_cast<services::StandIn*>(&social), static_cast<services::StandIn*>(&games)})
    service->NeverAnswer(false);
  games.account = "Robin";
  social.user = "robin";
  Restart();
  AwaitMenu();
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), id);
}

TEST_F(StartTest, TheFirstScreenSpeaksTheDevicesLanguage) {
  Device::Facts->language = "de";
  Launch();
  AwaitButtons();
  EXPECT_EQ(TextOf("LogIn/Guest"), "Als Gast spielen");
  // The device's language is used for display only. Storing it here would make it look like a
  // choice and get in the way of the later one by country.
  EXPECT_FALSE(Preferences::Has("language"));
}

TEST_F(StartTest, TheButtonsComeBackAfterEachRefusal) {
  Launch();
  AwaitButtons();
  Tap("LogIn/Games");  // the device has no such account
  AwaitButtons();
  EXPECT_TRUE(UIPopup::Toast()->IsOpen());
  Run(6);
  EXPECT_FALSE(UIPopup::Toast()->IsOpen()) << "he is told so once";

  // Requests are refused until this is set back to 0. The log lines are announced before the tap
  // that causes them.
  Backend().trouble.refused = 1;
  ExpectLine("Authentication error");
  ExpectLine("] Error: ");
  Tap("LogIn/Guest");
  Await([] { return UIPopup::Main()->IsOpen(); });
  Save("refused");
  Backend().trouble.refused = 0;
  TapText("Ok");
  // After a refusal nothing is retried in the background: twenty seconds later the buttons are
  // still there and nobody is logged in.
  Run(20);
  EXPECT_TRUE(Find("LogIn/Guest")) << "he may be about to choose another way";
  EXPECT_FALSE(IsLoggedIn());
  Tap("LogIn/Guest");
  AwaitMenu();
}

TEST_F(StartTest, WaitsForABackendThatIsAway) {
  StopBackend();
  Launch();
  Await([this] { return Shows("Network Error"); });
  Save("away");
  EXPECT_TRUE(Shows("Connecting to server..."));
  TapText("Try again");
  // Trying again while the backend is still away must end in the same message, not in a start that
  // hangs.
  Await([this] { return Shows("Network Error"); });

  StartBackend();
  // The message closes without a tap once the backend answers, and the buttons can be used.
  Await([] { return !UIPopup::Main()->IsOpen(); });
  Tap("LogIn/Guest");
  AwaitMenu();
}

TEST_F(StartTest, AnOutageInTheMenuHealsByItself) {
  Enter();
  Session().User->PostDisplayName("Robin");
  Run(1);
  StopBackend();
  Await([this] { return bool(Find("Connection/Warning")); });
  Save("outage");
  Await([this] { return Shows("#unable_to_connect"); });
  // An outage within the menu is told by a warning and a passing message. A popup would block the
  // menu, which has to stay usable.
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  Tap("Home/Settings");  // the menu goes on

  StartBackend();
  Backend().trouble.refused = 1;  // it isn't quite up yet
  ExpectLine("Authentication error");
  ExpectLine("] Error: ");
  // Here the backend answers but refuses, which does open a popup. After Ok the login is repeated
  // without the start buttons, and the player is still on the screen he had opened.
  Await([] { return UIPopup::Main()->IsOpen(); });
  Backend().trouble.refused = 0;
  TapText("Ok");
  EXPECT_FALSE(Shows("Play as guest"));
  Await([this] { return IsLoggedIn() && !Find("Connection/Warning"); });
  EXPECT_EQ(CurrentScreen(), "Settings");
}

TEST_F(StartTest, TheLanguageIsChosenOnceByCountryElseByDevice) {
  Enter();
  // Each row gives country, device language and result. Mexico brings Spanish in spite of a German
  // device. Japan brings none, so Arabic comes from the device, and with a Japanese device neither
  // helps and English is left.
  const std::tuple<CountryCode, const char*, const char*> kCases[] = {{CountryCode::MX, "de", "es"},
                                                                      {CountryCode::JP, "ar", "ar"},
                                                                      {CountryCode::Unknown, "de", "de"},
                                                                      {CountryCode::JP, "ja", "en"}};
  for (auto [country, ofDevice, chosen] : kCases) {
    Session().User->Account.Value->country = country;
    Device::Facts->language = ofDevice;
    // The choice is made once and then marked as done, so the mark has to be cleared for each row.
    LocalLanguageObtainer::IsLocalLanguageSet.SetValue(false);
    Add<LocalLanguageObtainer>();
    Frame();
    EXPECT_EQ(LocalizationPreset::GetLanguage(), chosen);
  }
  // Country and device are still those of the last row, which would give English. The mark is set
  // by now, so a new obtainer leaves German alone.
  SetLanguage("de");
  Add<LocalLanguageObtainer>();
  Frame();
  EXPECT_EQ(LocalizationPreset::GetLanguage(), "de");
}

// Whoever has played at a friend's plays alone again, also after versions of the game that stored where that was.
TEST_F(StartTest, TheGameBringsItsOwnBackendWhereNoneIsNamed) {
  // An address in the preferences doesn't count as naming a backend; only the command line
  // argument does.
  Preferences::SetText("tessel_connection", R"({"endpoints":["192.168.1.20:7000"]})");
  EXPECT_FALSE(TesselAuth::KnowsOfBackend());
  WorldSettings::Current->arguments = {"-endpoint", "192.168.1.20:7000"};
  EXPECT_TRUE(TesselAuth::KnowsOfBackend());
}

}  // namespace
}  // namespace game
