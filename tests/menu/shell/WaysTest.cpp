/*
 * Walks through the menu by the table of ways, each a screen with the buttons that lead to it from
 * home. The same table serves the check of the way back and the pictures in several languages.
 * Further tests make sure that the stage isn't drawn under a screen that hides it and that two
 * players' menus don't affect each other.
 */
#include "Ways.h"
#include "engine/graphics/Camera.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

using WaysTest = MenuTest;

TEST_F(WaysTest, ButtonAndKeyLeadBackFromEveryScreen) {
  Enter();
  ClaimRoadUpTo(50);
  Save("home");
  for (const auto& [screen, taps] : kWays)
    for (bool usesKey : {false, true}) {
      for (const char* button : taps) Tap(button);
      ASSERT_EQ(CurrentScreen(), screen);
      // One step back for each tap: the support screen takes two, by way of the settings.
      for (size_t step = 0; step < taps.size(); ++step) usesKey ? Back() : Tap("Head/Back");
      ASSERT_EQ(CurrentScreen(), "Home") << screen;
    }
}

TEST_F(WaysTest, TheStageIsDrawnOnlyWhereItShows) {
  Enter();
  int draws = 0;
  Camera::AfterDraw->Add([&](Camera*) { ++draws; });
  for (auto [button, isDrawn] : {std::pair("Home/Shop", false), {"Head/Back", true}}) {
    Tap(button);
    // Frames drawn during the tap don't count, only the one that follows.
    draws = 0;
    Frame();
    EXPECT_EQ(draws > 0, isDrawn) << button;
  }
  // The listener counts into a local variable and must not outlive it.
  Camera::AfterDraw->Clear();
}

TEST_F(WaysTest, TwoPlayersGoTheirOwnWays) {
  MenuPlayer& kim = AddPlayer();
  Enter();
  kim.Enter();
  kim.Tap("Home/Shop");
  EXPECT_EQ(kim.CurrentScreen(), "Shop");
  EXPECT_EQ(CurrentScreen(), "Home");
  kim.Save("shop");
}

TEST_F(WaysTest, DISABLED_Pictures) {
  Enter();
  ClaimRoadUpTo(50);
  for (const char* language : {"en", "de", "ar"}) {
    SetLanguage(language);
    SaveShapes(std::string("Home-") + language);
    for (const auto& [screen, taps] : kWays) {
      for (const char* button : taps) Tap(button);
      SaveShapes(std::string(screen) + "-" + language);
      // Each way ends at home again, where the next one starts.
      for (size_t step = 0; step < taps.size(); ++step) Back();
    }
  }
}

}  // namespace
}  // namespace game
