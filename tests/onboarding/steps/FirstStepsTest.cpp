/*
 * Leads a simulated newcomer through the guide of the first steps, from picking a hero to the
 * whole menu, with a local backend behind it. Newcomer plays on until a step, a spot or a
 * condition is reached and keeps what was seen in story, while reported collects the steps as they
 * finish. The tests compare both with what the backend holds and what the menu shows. They cover
 * winners and losers, restarts, refused and lost answers, players with a past, and finally single
 * steps, such as the consent form and the name.
 */
#include <unistd.h>

#include "backend/client/modules/UserData.h"
#include "backend/local/LocalBackend.h"
#include "engine/canvas/InputField.h"
#include "engine/input/Input.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/heroes/pick/PickHeroScene.h"
#include "menu/shell/MenuManager.h"
#include "onboarding/steps/FTUEManager.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "support/menu/Newcomer.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

// Steps go by the numbers they are reported under: 4 is the name, 5 the first match, 6 the trophy
// road, 8 the battle pass, 9 the upgrade. Step() gives the one he is in; kDone comes after the
// last.
constexpr int kDone = FTUEManager::FTUE_FINISHED_INDEX;

struct FirstStepsTest : MenuTest, Newcomer {
  FirstStepsTest() : Newcomer(static_cast<MenuTest&>(*this)) {
    GameEvents::OnFTUE_StepFinished->Add([this](int index, Text name) { reported += Format("{0}{1} ", index, name); });
  }

  // The record as the backend keeps it. Session() has the client's copy, which may lag behind, and
  // the tests on lost answers live on that difference.
  tessel::LocalUser& AtBackend() { return *Backend().users.Find(LocalPlayerInfo::PlayerID()); }
  TesselUserInventory& Inventory() { return *me->Session().Inventory; }
  bool HasSeen(const std::string& sights) const { return story.find(sights) != std::string::npos; }

  // As one who has played before there was a guide, and starts the game again.
  void ComeBackWith(
      int trophies, const std::function<void(tessel::LocalUser&)>& more = [](auto&) {}) {
    // He enters without the guide first, because the account has to exist before it can be given a
    // past.
    isGuided = false;
    Enter();
    Backend().Transact("a past", [&] {
      // The hero's trophies and the total are set together, so that they agree. more runs last and
      // may overrule what is set here.
      AtBackend().inventory->heroes.First()->trophy = AtBackend().data->stats->totalTrophies = trophies;
      AtBackend().data->displayName = "Robin";
      more(AtBackend());
      return true;
    });
    tessel::CombinedDataParams wanted;
    wanted.userData = wanted.userInventory = true;
    Session().User->FetchCombinedData(wanted);
    // The new name serves as the sign that the client has received the changed data.
    Await([&] { return Session().User->Data.Value->displayName == "Robin"; });
    std::erase(WorldSettings::Current->arguments, "-anyhero");
    // He has just entered without a guide; with this set emptied nobody counts as unwilling, and
    // the reload below starts the guide on the new data.
    FTUEManager::UnwantedBy.SetValue(Set<Text>::Empty());
    ReloadMenu();
  }
  void ReloadMenu() {
    Scenes::Load("MainMenu");
    Run(0.1);
    AwaitMenu();
    Run(0.5);
  }
  void ExpectWholeMenu() {
    Run(0.1);
    // Two things must hold: the guide's object is gone, and each button is there without the cover
    // that stood in its place.
    EXPECT_FALSE(me->In([] { return FTUEManager::HasInstanceCheck(); }));
    for (std::string part : {"Shop", "Heroes", "Wardrobe", "Boards", "Friends", "Team", "Road", "Pass", "Wallet"})
      EXPECT_TRUE(me->Find("Home/" + part) && !me->Find("Home/Locked " + part)) << part;
  }

  Text reported = "";
};

// Each is a suite of its own, so that they run side by side.
using FirstStepsWinnerTest = FirstStepsTest;
using FirstStepsLoserTest = FirstStepsTest;
using FirstStepsKeysTest = FirstStepsTest;
using FirstStepsReturnTest = FirstStepsTest;

TEST_F(FirstStepsWinnerTest, TapsHisWayToTheWholeMenu) {
  tutorial = Played;
  Launch();
  PlayUntilStep(6);
  // A winner has passed the first item of the road by himself. The loser in the next test is
  // filled up to exactly what it requires.
  EXPECT_GT(Session().User->TotalTrophies(), Backend().rules.trophyRoad.items.First()->requiredTrophies);
  PlayUntilStep(kDone);
  EXPECT_EQ(reported,
            "1PickHero 2Tutorial 3UnlockFirstHero 4ChangeDisplayName 5PlayFirstMatch 6ClaimFirstTrophyRoadItem "
            "7PlaySecondMatch 8ClaimFirstBattlePassItem 9UpgradeFirstCharacter 10UnlockUI 11ShowInviteFriendOffer "
            "12PlayThirdMatch ");
  EXPECT_EQ(MatchEventsHistory::MatchesWon, 3) << story;
  EXPECT_EQ(AtBackend().data->displayName, "Robin");
  EXPECT_EQ(Inventory().Heroes.Find("h_panda")->lvl, 1);
  EXPECT_FALSE(HasSeen("popup")) << story;
  EXPECT_TRUE(HasSeen("way_back Road") && HasSeen("way_back Hero way_back Heroes")) << story;
  for (const char* arena : {"spot_start HelipadRooftop", "Modes Rooftop", "Modes JurassicDesert"})
    EXPECT_TRUE(HasSeen(std::string(arena) + " result earnings")) << story;
  ExpectWholeMenu();
}

TEST_F(FirstStepsLoserTest, SkipsTheTutorialAndEarnsEachGiftAllTheSame) {
  wins = false;
  tutorial = Skipped;
  Launch();
  PlayUntilStep(6);
  EXPECT_EQ(Session().User->TotalTrophies(), Backend().rules.trophyRoad.items.First()->requiredTrophies);
  PlayUntilStep(kDone);
  EXPECT_EQ(MatchEventsHistory::MatchesLost, 3);
  EXPECT_TRUE(HasSeen("skip popup") && HasSeen("spot_road_ahead spot_claim") && HasSeen("spot_pass_free spot_claim") &&
              HasSeen("spot_hero spot_upgrade"))
      << story;
  EXPECT_EQ(Inventory().Heroes.Find("h_panda")->lvl, 1);
  ExpectWholeMenu();
}

TEST_F(FirstStepsKeysTest, TwoLostMatchesPayForADearerFirstTier) {
  wins = false;
  // Set before he comes back, so that the guide begins with the first match.
  FirstSteps::Index.SetValue(5);
  ComeBackWith(0);
  // Half of 15 rounded down is 7, paid after the first lost match; the second brings the remaining
  // 8. With an odd price the two parts must still add up to the whole.
  for (const Shared<BattlePass>& season : Title::BattlePasses->Value) season->tires[0].keys = 15;
  PlayUntilStep(6);
  EXPECT_EQ(Inventory().Keys, 7);
  PlayUntilStep(8);
  EXPECT_EQ(Inventory().Keys, 15);
}

// ---- The game is ended, and started again

struct FirstStepsRestartTest : FirstStepsTest {
  FirstStepsRestartTest() { Start(); }
  ~FirstStepsRestartTest() override {
    // The player goes before the folder is removed, since his game may still be using it.
    RemovePlayer(*me);
    std::filesystem::remove_all(folder);
  }

  void Start() {
    // The same folder is handed over each time, so what the game has stored there is found again
    // after a restart.
    me = &AddPlayer(folder);
    me->isGuided = true;
    me->Launch();
  }
  void RestartIn(int step) {
    PlayUntilStep(step);
    Run(0.1);
    // The game ends in the middle of the step. The new one has to come up in the same step,
    // neither further on nor back at the beginning.
    RemovePlayer(*me);
    Start();
    me->AwaitMenu();
    EXPECT_EQ(Step(), step) << story;
  }

  // The process number keeps tests that run side by side out of each other's folder.
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("steps-" + std::to_string(getpid()));
};

TEST_F(FirstStepsRestartTest, ThePresentAndTheWayToTheRoadComeAgain) {
  for (int step : {3, 6}) RestartIn(step);
  PlayUntilSpot("spot_claim");
  EXPECT_TRUE(HasSeen("tutorial present revealed")) << story;
}

// Disabled tests run only when GoogleTest is told to include them.
TEST_F(FirstStepsRestartTest, DISABLED_EachStepGoesOnWhereItWas) {
  for (int step : {1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, kDone}) RestartIn(step);
  ExpectWholeMenu();
}

// ---- Answers that fail

struct FirstStepsAnswerTest : FirstStepsTest {
  FirstStepsAnswerTest() {
    // Any error line with 408 is announced at the moment it is logged, since it can't be known
    // beforehand which requests get lost.
    Log::OnLine->Add([this](const Text& line, const Text&, Log::Kind kind) {  // of whatever else was on its way, too
      if (kind == Log::Kind::Error && line.Contains("408")) ExpectLine("408");
    });
  }

  // The backend does what the tap asks for, and the connection ends before the answer.
  void TapInVain(std::string_view path, const std::function<bool()>& isDone) {
    bool isQuiet = false;
    // Waiting for the answer to a request of its own lets earlier ones finish, so that the loss
    // below hits the tap and not something still on its way.
    Session().User->FetchCombinedData(tessel::CombinedDataParams(), [&](const auto&) { isQuiet = true; });
    Await([&] { return isQuiet; });
    Backend().trouble.lost = 1;
    // The listener stays registered after this method has returned, so it holds its own copies.
    // isOver makes it end the trouble just once; otherwise it would also undo the trouble that a
    // later call sets up.
    Backend().OnUpdate.Add([this, isDone, isOver = std::make_shared<bool>()] {
      if (!*isOver && (*isOver = isDone())) Backend().trouble.lost = 0;
    });
    Tap(path);
    Await(isDone);
  }
  // Tries the same tap twice. The refused one must change nothing and bring the spotlight back;
  // the lost one is carried out at the backend without the client hearing of it. Whether he gets
  // any further is for the caller to check.
  void RefuseThenLose(const std::string& spot, const std::function<bool()>& isDone) {
    PlayUntilSpot(spot);
    Run(1.2);
    RefuseNextRequest();
    Tap("Spotlight/Opening");
    Await([this] { return Shows("#error_busy"); });
    EXPECT_FALSE(isDone());
    PlayUntilSpot(spot);
    Run(1.2);
    TapInVain("Spotlight/Opening", isDone);
  }
};

TEST_F(FirstStepsAnswerTest, NoClaimAndNoUpgradeLocksHimIn) {
  MatchEventsHistory::MatchesFinished.SetValue(2);
  ComeBackWith(10, [](tessel::LocalUser& user) { user.inventory->currency.Set("KE", 5); });
  RefuseThenLose("spot_claim",
                 [this] { return AtBackend().data->playerInfo->trophyRoad->maxRewardClaimedTrophies > 0; });
  PlayUntilStep(8);
  // An index of -1 means that nothing has been claimed, 0 is the first tier.
  RefuseThenLose("spot_claim", [this] { return AtBackend().data->playerInfo->battlePass->claimedFreeIdx == 0; });
  PlayUntilStep(9);
  RefuseThenLose("spot_upgrade", [this] { return AtBackend().inventory->heroes.First()->lvl == 1; });
  PlayUntilStep(12);
}

TEST_F(FirstStepsAnswerTest, APickWhoseAnswerWasLostCounts) {
  Launch();
  PlayUntil([this] { return bool(Find("FirstHero/Pick")); });
  TapInVain("FirstHero/Pick", [this] { return !AtBackend().inventory->heroes.IsEmpty(); });
  // He doesn't tap again: the client has to find out by itself that the backend has given him the
  // hero.
  Await([this] { return Inventory().Heroes.Find("h_panda")->IsUnlocked(); });
  PlayUntilStep(2);
}

// ---- Those who have been here before

TEST_F(FirstStepsReturnTest, AVeteranIsOnlyAskedToInviteFriends) {
  // Everything the guide would lead him to is behind him: rewards claimed, a hero upgraded,
  // trophies earned. So the steps between the pick and the unlocking pass without being reported.
  ComeBackWith(400, [](tessel::LocalUser& user) {
    user.data->playerInfo->trophyRoad->maxRewardClaimedTrophies = 380;
    user.data->playerInfo->battlePass->claimedFreeIdx = 0;
    user.inventory->heroes.First()->lvl = 2;
  });
  EXPECT_EQ(reported, "1PickHero 10UnlockUI ");
  PlayUntilStep(kDone);
  EXPECT_EQ(story, " guide invite");
  ExpectWholeMenu();
}

TEST_F(FirstStepsReturnTest, WhatHeCannotAffordIsPassedOverOrWaitsWithTheMenuOpen) {
  ExpectLine("FTUE: There is no Trophy Road reward to claim");
  ExpectLine("FTUE: There is no Battle Pass reward to claim");
  ExpectLine("FTUE Error: Unable to find a hero to upgrade");
  MatchEventsHistory::MatchesFinished.SetValue(2);
  // Four trophies, no coins and two matches already played: there is nothing to claim, and the
  // upgrade can't be paid. Both claims are passed over with a line in the log, and the guide rests
  // at the upgrade.
  ComeBackWith(4, [](tessel::LocalUser& user) { user.inventory->currency.Set("CO", 0); });
  EXPECT_EQ(Step(), 9);
  // Passing over a step must not claim anything either: 0 and -1 are the values of somebody who
  // has claimed nothing.
  const PlayerInfo& info = *Session().User->Data.Value->playerInfo;
  EXPECT_EQ(info.trophyRoad->maxRewardClaimedTrophies, 0);
  EXPECT_EQ(info.battlePass->claimedFreeIdx, -1);
  // Waiting at the upgrade must not lock the menu, so the shop and the play button have to answer.
  Tap("Home/Shop");
  Back();
  Tap("Home/Play");
  EXPECT_EQ(CurrentScreen(), "Modes");
}

TEST_F(FirstStepsReturnTest, ANewAccountOnAnOldDeviceGetsAHeroAndCanPlay) {
  // The device says that all is done, but the account is new and has no hero. He gets the pick,
  // the present and the question for his name, and is led into a match; only the tutorial is left
  // out.
  FirstSteps::Index.SetValue(kDone);
  FirstSteps::IsTutorialFinished.SetValue(true);
  Launch();
  PlayUntil([] { return Scenes::ActiveName() != "Start" && Scenes::ActiveName() != "MainMenu"; });
  EXPECT_EQ(story, " login pick picked present revealed guide name guide spot_play spot_start");
}

using FirstStepsHeirTest = FirstStepsTest;

TEST_F(FirstStepsHeirTest, SomebodyElseOnTheDeviceIsLedTheSameWay) {
  Launch();
  PlayUntilStep(kDone);
  // Both records are emptied here, so that the second player's can be compared with the first
  // one's.
  const Text player = LocalPlayerInfo::PlayerID(), steps = std::exchange(reported, "");
  const std::string way = std::exchange(story, "");
  Session().Auth->ForgetAndReloadScene();
  Await([this] { return bool(Find("LogIn/Social")); });
  Run(0.5);
  Tap("LogIn/Social");
  PlayUntilStep(kDone);
  EXPECT_NE(LocalPlayerInfo::PlayerID(), player);
  EXPECT_EQ(reported, steps);
  // The first story begins with the login, which the test itself has tapped for the second player,
  // so the word is added.
  EXPECT_EQ(" login" + story, way);
  // 3 and not 6: the matches of the first player aren't counted for the second.
  EXPECT_EQ(MatchEventsHistory::MatchesFinished, 3);
}

TEST_F(FirstStepsReturnTest, WhoHasWantedNoGuideOnceIsNeverLed) {
  isGuided = false;
  Enter();
  std::erase(WorldSettings::Current->arguments, "-anyhero");
  ReloadMenu();
  Run(2);
  EXPECT_FALSE(*FirstSteps::Guide);
  EXPECT_EQ(CurrentScreen(), "Home");
  Tap("Home/Shop");

  // The wish to go without a guide belongs to the player, not to the device. The other login leads
  // to another account, which is guided; the guest login brings back the first one, who still
  // isn't.
  for (auto [button, isLed] : {std::pair("LogIn/Social", true), {"LogIn/Guest", false}}) {
    Session().Auth->ForgetAndReloadScene();
    Await([&] { return bool(Find(button)); });
    Run(0.5);
    Tap(button);
    AwaitMenu();
    EXPECT_EQ(bool(*FirstSteps::Guide), isLed) << "a sibling at the same device, then he again";
  }
}

// ---- Single steps

TEST_F(FirstStepsTest, ThePickWaitsForTheConsentForm) {
  // The port is noted before the backend stops, so that the Irish one can take its place at the
  // address the client uses.
  const uint16_t port = Backend().server.Port();
  StopBackend();
  tessel::LocalBackend irish({.port = port, .country = CountryCode::IE});
  Launch();
  PlayUntil([] { return PrivacyConsent::IsOpened(); });
  Run(1);
  // A whole second has passed with the form open, and the pick still hasn't come up behind it.
  EXPECT_FALSE(Find("FirstHero"));
  Tap("Question/Accept");
  Tap("Question/Ok");
  Await([this] { return bool(Find("FirstHero")); });
}

// Without a hero he would only watch his friends' match, over the present he taps too fast to read, and a match would
// take him from the question for his name.
TEST_F(FirstStepsTest, AFriendAsksAfterThePickThePresentAndTheName) {
  FirstSteps::IsTutorialFinished.SetValue(true);
  Launch();
  PlayUntil([] { return PickHeroScene::HasInstanceCheck(); });
  // Asked during the pick, the question is held back there and again during the present. It comes
  // up at step 5, once he has his name.
  IncomingQuestions::Inst()->Ask({.senderId = "kim", .text = "a room"});
  Run(1);
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  PlayUntil([] { return PresentBoxScene::HasInstanceCheck(); });
  Run(1);
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  PlayUntil([] { return UIPopup::Main()->IsOpen(); });
  EXPECT_EQ(Step(), 5);
}

TEST_F(FirstStepsTest, WhoHesitatesIsOfferedAName) {
  FirstSteps::IsTutorialFinished.SetValue(true);
  Launch();
  PlayUntil([] { return FirstSteps::Index == 4 && UIPopup::Dark()->IsOpen(); });
  InputField& field = *UIPopup::Dark()->inputField->Get<InputField>();
  // However long he waits, nothing is put into a field he might be typing in. Once it loses the
  // focus a suggestion appears: "player_" and four more characters, 11 in all.
  Run(22);
  EXPECT_EQ(field.GetText(), "");  // it has the focus
  field.Deactivate();
  Run(0.1);
  EXPECT_TRUE(field.GetText().StartsWith("player_") && field.GetText().Size() == 11) << field.GetText().Str();
  Back();
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "he is asked for his name, not whether he wants to leave";
  // One syllable in the making: each state replaces the one before. Typing the finished one then
  // ends the composition, so it stands there once and not twice.
  for (const char* letters : {"ㄱ", "기", "김"}) {
    Input::Compose(letters);
    Run(0.05);
  }
  EXPECT_EQ(field.GetText(), "김");
  Input::Type("김");
  for (const char* letter : {"A", "d", "a"}) {
    Input::Type(letter);
    Run(0.05);
  }
  EXPECT_EQ(field.GetText(), "김Ada") << "not behind the suggestion";
  TapText("Save");
  PlayUntilStep(5);
}

TEST_F(FirstStepsTest, ARefusedNameIsAskedForAgain) {
  FirstSteps::IsTutorialFinished.SetValue(true);
  Launch();
  PlayUntil([] { return FirstSteps::Index == 4 && UIPopup::Dark()->IsOpen(); });
  Run(1);
  // Two refusals follow. A single letter just leaves the question open; "Rob" is sent and turned
  // down by the backend, when the guide has already gone on to step 5.
  UIPopup::Dark()->inputField->Get<InputField>()->SetText("R");
  TapText("Save");
  Run(1);
  EXPECT_TRUE(Shows("What is your name?")) << "he has none to change";
  UIPopup::Dark()->inputField->Get<InputField>()->SetText("Rob");
  ExpectLine("] Error: ");
  RefuseNextRequest();
  TapText("Save");
  Await([] { return UIPopup::Main()->IsOpen(); });
  EXPECT_EQ(Step(), 5);
  EXPECT_FALSE(Find("Home/Wheel")) << "news of the player's data unlocks nothing";
  Run(1);
  TapText("Ok");
  // After the message he is asked once more, and the name he gives then is the one that reaches
  // the backend.
  PlayUntil([this] { return AtBackend().data->displayName == "Robin"; });
  PlayUntilSpot("spot_play");
}

TEST_F(FirstStepsTest, ACoverStandsInItsButtonsPlaceAndSaysWhy) {
  ComeBackWith(10);
  ASSERT_EQ(Step(), 6);
  EXPECT_FALSE(Find("Home/Shop") || Find("Home/Locked Strip"));
  // The covers keep the order of the buttons they stand for, with the shop above the heroes.
  EXPECT_GT(Find("Home/Locked Shop")->Position().y, Find("Home/Locked Heroes")->Position().y);
  Tap("Home/Locked Shop");
  EXPECT_TRUE(UIPopup::Notification()->IsOpen() && Shows("#play_practice_to_unlock"));

  // He finds the road by himself, and the play button is his again.
  Run(5);
  Tap("Home/Road");
  Run(0.5);
  Tap("vis_1/Card");
  PlayUntil([this] { return CurrentScreen() == "Search"; });
  // Claiming the reward on his own counts as the step, and no spotlight was needed.
  EXPECT_EQ(Step(), 7);
  EXPECT_FALSE(HasSeen("spot_")) << story;
}

// Checks the numbers in the rules rather than the code: a change to prices or rewards could leave
// a newcomer stuck in a step or have it passed over.
TEST_F(FirstStepsTest, TodaysNumbersLetEverybodyThrough) {
  isGuided = false;
  Enter();
  const tessel::Rules& rules = Backend().rules;
  EXPECT_LE(rules.trophyRoad.items.First()->requiredTrophies, rules.matchTrophies.max) << "the backend caps the top-up";
  EXPECT_LE(rules.trophyRoad.items.First()->requiredTrophies, 15) << "the second match would be passed over";
  for (const BattlePass& season : rules.seasons) {
    // The price of the first tier is earned in two matches, and the larger half must not exceed
    // what one match may pay: for 15 keys that is 8.
    EXPECT_LE((season.tires.First().keys + 1) / 2, rules.matchKeys.max) << season.id.Str();
    EXPECT_FALSE(season.tires.First().free.id.IsEmpty()) << season.id.Str();
  }
  for (const Text& id : rules.progress.chooseInitialHero) {
    // A copy, so that setting the level to 0 leaves the inventory alone. Any hero he can pick at
    // the start must be ready for its first upgrade, in cards and in coins.
    InventoryHero hero = *Inventory().Heroes.Find(id);
    hero.lvl = 0;
    EXPECT_GE(Inventory().GetAvailableCards(hero), hero.GetRequiredCardsForUpgrade()) << id.Str();
    EXPECT_GE(Inventory().Coins.Value, hero.GetRequiredCoinsForUpgrade()) << id.Str();
  }
}

TEST_F(FirstStepsTest, DISABLED_Pictures) {
  const char* language = std::getenv("PICTURES_IN");
  int count = 0;
  // Saves a picture before each tap. Counting from 101 keeps the files in order when sorted by
  // name. Spotlights are saved as shapes unless a language is set.
  beforeTap = [&](const std::string& sight) {
    if (language) SetLanguage(language);
    std::string name = Format("steps-{0}-{1}-{2}", language ? language : "en", 100 + ++count, sight).Str();
    if (sight == "present") Run(8);  // until its hint
    if (sight == "Home") Run(4);     // what a match has earned flies to its bar
    sight.starts_with("spot_") && !language ? SaveShapes(name) : Save(name);
  };
  Launch();
  PlayUntilStep(kDone);
  // No tap follows the last step, so the finished menu is saved by calling this directly.
  beforeTap("Home");
}

}  // namespace
}  // namespace game
