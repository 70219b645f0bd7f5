/*
 * Drives the real menu by taps, keys and simulated time, and checks which screen or popup is there
 * afterwards. NavigationTest enters the menu in its constructor, so its tests start at home, while
 * RoundTripTest enters within Play. Waiting with Run or Frame is part of the checks, since several
 * rules hold only for a short time after a screen has changed. The last fixture goes to a match
 * and back repeatedly and compares counts of live objects, routines, tweens and listeners.
 */
#include "backend/local/LocalBackend.h"
#include "backend/protocol/PushMessages.h"
#include "engine/canvas/Canvas.h"
#include "engine/input/Input.h"
#include "engine/motion/TweenBody.h"
#include "engine/world/App.h"
#include "engine/world/Life.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "support/menu/MenuTest.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct NavigationTest : MenuTest {
  NavigationTest() { Enter(); }
  static NavigationManager& Navigation() { return MenuManager::Inst()->navigationManager; }
};

TEST_F(NavigationTest, TheMenuIsDeafUntilItIsReady) {
  std::string heard;
  // The menu is already ready here. If the listener were called on registration, the text would
  // begin with "ready " and both comparisons below would fail.
  MenuManager::IsReady->AddListener([&](bool isReady) { heard += isReady ? "ready " : "gone "; }, false);
  Scenes::Load("MainMenu");
  Frame();
  Frame();
  // Two frames after the load the menu has announced that it is gone but not yet that it is back.
  // Until the third frame the raycaster takes no input and the loading window covers the screen.
  EXPECT_EQ(heard, "gone ");
  EXPECT_FALSE(MenuManager::Inst()->raycaster->hasInput);
  EXPECT_TRUE(UILoadingWindow::Inst()->IsVisible());
  Frame();
  EXPECT_EQ(heard, "gone ready ");
  Tap("Home/Settings");
  // The listener holds a reference to a local string, so it must be gone before the test returns.
  MenuManager::IsReady->ClearListeners();
}

TEST_F(NavigationTest, AScreenOpensAndABalanceMovesAtOnce) {
  auto corners = Find("Home/Settings")->WorldCorners();
  // The mean of two opposite corners is the middle of the button. Press and release are followed
  // by a single frame, so a screen that opened later would fail.
  Input::Press(1, Vector2((corners[0] + corners[2]) / 2));
  Input::Release(1);
  Frame();
  EXPECT_EQ(CurrentScreen(), "Settings");

  Session().Inventory->SetCurrencyLocally(Currency::CO, 12'345);
  // The label runs up to the new amount: after 0.1 s it is still on its way, after 0.6 s it must
  // have arrived.
  Run(0.1);
  EXPECT_NE(TextOf("Settings/Coins"), "12,345") << "it counts";
  Run(0.5);
  EXPECT_EQ(TextOf("Settings/Coins"), "12,345");
  Back();
  EXPECT_EQ(TextOf("Home/Coins"), "12,345");
}

TEST_F(NavigationTest, TheBackKeyGoesOneStepAndAsksBeforeTheLast) {
  Tap("Home/Settings");
  Tap("Privacy");
  // The first step closes the privacy text, the second leaves the settings, and the third comes
  // too soon after home appeared to raise the question.
  Back();
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  EXPECT_EQ(CurrentScreen(), "Settings");
  Back();
  Back();
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "home has only just come";

  Run(0.5);
  Back();
  EXPECT_TRUE(Shows("Are you sure want to exit?"));
  // The same key that raised the question also takes it back, so it has to be raised once more
  // before Ok can quit.
  Back();
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  Back();
  TapText("Ok");
  EXPECT_TRUE(App::IsQuitting());
}

TEST_F(NavigationTest, KeysCloseANoticeOverAQuestion) {
  for (Key key : {Key::Escape, Key::Enter}) {
    // The question lies on the dark popup and the notice on the main one. One key press may close
    // only the notice, for Enter reaching the question as well would answer it unseen.
    UIPopup::Dark()->Clear().SetTitle("Are you sure?").AddButton("Yes").AddButton("No").AddCloseButtons().Open();
    UIPopup::Main()->Clear().AddText("Time Out").AddButton("OK").Open();
    Run(0.5);
    Input::PressKey(key);
    Input::ReleaseKey(key);
    Run(0.5);
    EXPECT_FALSE(UIPopup::Main()->IsOpen());
    EXPECT_TRUE(UIPopup::Dark()->IsOpen());
  }
}

TEST_F(NavigationTest, WordOfAnotherDeviceIsNotLostWithTheMenu) {
  // The message is pushed when the way to the match has already begun, so it has to be shown
  // outside the menu scene.
  MatchHost::Inst()->StartMatch("brawl");
  Backend().sessions.Push(LocalPlayerInfo::PlayerID(), tessel::MultipleSessionsDetectedMessage());
  Await([&] { return Shows("#multiple_sessions_detected"); });
  EXPECT_NE(Scenes::ActiveName(), "MainMenu");
}

TEST_F(NavigationTest, WordOfAnotherDeviceComesAgainUntilItIsRead) {
  Backend().sessions.Push(LocalPlayerInfo::PlayerID(), tessel::MultipleSessionsDetectedMessage());
  Await([&] { return Shows("#multiple_sessions_detected"); });
  MatchHost::Inst()->StartMatch("brawl");  // as the leader of his room may do
  // The scene change took the popup away before anyone pressed Ok, so the message must show again
  // in the match. After Ok it stays away, even two seconds into the next menu.
  Await([&] { return Scenes::ActiveName() != "MainMenu" && Shows("#multiple_sessions_detected"); });
  Run(0.5);
  TapText("Ok");
  GameServerConnector::Inst()->ExitToMenu();
  AwaitMenu();
  Run(2);
  EXPECT_FALSE(Shows("#multiple_sessions_detected"));
}

TEST_F(NavigationTest, ProcessingHasOneTimeOut) {
  // The two callbacks add different amounts, so the sum tells which ran: 1 means only the second,
  // 100 only the first, 101 both.
  int timeOuts = 0;
  Navigation().ShowProcessing(1, [&] { timeOuts += 100; });
  Run(0.4);
  Save("processing");
  Navigation().ShowProcessing(2, [&] { ++timeOuts; });
  // The second call starts at 0.4 s with a limit of 2 s, so it ends at 2.4 s. At 2.3 s processing
  // still shows, at 2.5 s home is back.
  Run(1.9);
  EXPECT_EQ(CurrentScreen(), "Processing");
  Run(0.2);
  EXPECT_EQ(CurrentScreen(), "Home");
  EXPECT_EQ(timeOuts, 1);

  // Going to another screen, home or shop, must cancel the wait. Otherwise the time-out would open
  // the popup that the last call below gets when nobody passes a callback.
  Navigation().ShowProcessing(1);
  Navigation().ShowMainMenu();
  Run(1.1);
  Navigation().ShowProcessing(1);
  Navigation().shopPanel->Show();
  Run(1.1);
  EXPECT_EQ(CurrentScreen(), "Shop");
  EXPECT_FALSE(UIPopup::Main()->IsOpen());

  Navigation().ShowProcessing(1);
  Run(1.1);
  EXPECT_TRUE(UIPopup::Main()->IsOpen());
}

TEST_F(NavigationTest, AQuickAnswerLeavesTheScreenAsItIs) {
  Tap("Home/Shop");
  auto corners = Find("Shop/Back")->WorldCorners();
  Navigation().ShowProcessing(10);
  Frame();
  Input::Press(1, Vector2((corners[0] + corners[2]) / 2));
  Input::Release(1);
  // Input is blocked at once but the processing screen comes with a delay. An answer within that
  // time therefore causes no flicker, and the button works again afterwards.
  Run(0.2);
  EXPECT_EQ(CurrentScreen(), "Shop") << "but it is deaf";
  Navigation().EndProcessingAt(*Navigation().shopPanel);
  Run(0.5);
  EXPECT_EQ(CurrentScreen(), "Shop");
  Tap("Shop/Back");
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_F(NavigationTest, AHeldEnterKeySaysYesOnce) {
  Run(1);
  // Forty presses without a release are a key held for two seconds. Only the first may count, or
  // the repeats would walk on from the modes screen.
  for (int i = 0; i < 40; ++i) {
    Input::PressKey(Key::Enter);
    Run(0.05);
  }
  EXPECT_EQ(CurrentScreen(), "Modes");
}

struct RoundTripTest : MenuTest {
  // Objects, routines, tweens and listeners at home, after each match.
  void Play(int rounds) {
    Enter();
    Run(6);  // so long the start waits for the sign-in services
    std::array<int, 10> first{};
    for (int round = 0; round < rounds; ++round) {
      MatchHost::Inst()->StartMatch("brawl");
      Await([] { return ModeManagerBase::HasInstance(); });
      Run(0.5);
      UIPopup::Main()->Clear().AddButton("Quit", [] { GameServerConnector::Inst()->ExitToMenu(); }).Open();
      Frame();
      TapText("Quit");
      AwaitMenu();
      Run(1);

      int tweens = 0;
      // KillIf serves as a plain walk through the list: the predicate returns false for each
      // tween, so none is killed. Tweens whose owner is gone are not counted.
      TweenList::Current->KillIf([&](TweenBody& tween) {
        tweens += !tween.IsOwnerGone();
        return false;
      });
      std::array now{Scenes::FindAll<Component>(WithInactive).Count(),
                     Life::Current->routines.Count(),
                     tweens,
                     MenuManager::IsReady->OnValueUpdated.Count(),
                     Session().Auth->State.OnValueUpdated.Count(),
                     Session().User->Data.OnValueUpdated.Count(),
                     Session().Inventory->Coins.OnValueUpdated.Count(),
                     GameEvents::OnBackendAuthenticated->Count(),
                     LocalizationEvents::OnWordsChanged->Count(),
                     NotificationTagManager::OnNotificationTagUpdated->Count()};
      // The first round sets the measure, so whatever the first match creates for good isn't taken
      // for a leak. At least two rounds are needed for a real comparison.
      if (round == 0) first = now;
      EXPECT_EQ(now, first);
    }
  }
};

TEST_F(RoundTripTest, LeavesNothingBehind) { Play(3); }
TEST_F(RoundTripTest, DISABLED_TenTimes) { Play(10); }

}  // namespace
}  // namespace game
