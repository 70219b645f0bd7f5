/*
 * Takes a new guest through the choice of a first hero, by touch and by keyboard, and through a
 * refused choice and a replaced offer. Setup ends when the heroes are on stage and the loading
 * window is gone; from there a hero is first lit up and then taken.
 */
#include "backend/local/LocalBackend.h"
#include "engine/input/Input.h"
#include "menu/heroes/pick/PickHeroScene.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "online/LocalPlayerInfo.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {
namespace {

struct FirstHeroTest : MenuTest {
  void SetUp() override {
    // Set before Launch, so that the game starts with it.
    isGuided = true;
    Launch();
    Await([this] { return bool(Find("LogIn/Guest")); });
    Tap("LogIn/Guest");
    AwaitStage();
  }
  void AwaitStage() {
    Await([] { return PickHeroScene::HasInstanceCheck() && !UILoadingWindow::Inst()->IsVisible(); });
    Run(1);
  }
  // The red part of the hero's own material tells how brightly he is lit: 0 is dark. Stand 0
  // belongs to Left and 1 to Middle.
  static float Light(int stand) {
    return PickHeroScene::Inst()->visualizers[stand]->SkinnedMesh()->OwnMaterial().MainColor().r;
  }
};

TEST_F(FirstHeroTest, ANewPlayerLightsOneUpAndTakesHim) {
  EXPECT_FALSE(Find("FirstHero/Pick"));
  EXPECT_FALSE(MenuManager::Inst()->menuCamera->IsEnabled());
  Tap("FirstHero/Left");
  EXPECT_GT(Light(0), 0.5f);
  EXPECT_EQ(Light(1), 0);
  Tap("FirstHero/Middle");
  // The light fades, so the first hero needs a moment to go dark.
  Run(1);
  EXPECT_LT(Light(0), 0.01f);
  Tap("FirstHero/Info");
  Back();
  Run(0.5);
  Tap("FirstHero/Pick");
  Await([] { return LocalPlayerInfo::GetSelectedCharacter("") == "h_panda"; });
  EXPECT_FALSE(PickHeroScene::HasInstanceCheck());
  EXPECT_TRUE(MenuManager::Inst()->menuCamera->IsEnabled());
}

TEST_F(FirstHeroTest, TheKeyboardIsEnough) {
  // The first Enter has nobody to take and must leave the stage open. Left then lights the
  // bulldog, and the second Enter takes him.
  for (Key key : {Key::Enter, Key::Left, Key::Enter}) {
    EXPECT_TRUE(PickHeroScene::HasInstanceCheck());
    Input::PressKey(key);
    Run(0.5);
    Input::ReleaseKey(key);
  }
  Await([] { return LocalPlayerInfo::GetSelectedCharacter("") == "h_bulldog"; });
}

TEST_F(FirstHeroTest, EnterTakesTheOneWhoseNameWasClicked) {
  Tap("FirstHero/Right");
  Input::PressKey(Key::Enter);
  Await([] { return LocalPlayerInfo::GetSelectedCharacter("") == "h_penguin"; });
}

TEST_F(FirstHeroTest, ARefusalOffersThemAgain) {
  Backend().trouble.refused = 1;
  ExpectLine("Error");
  Tap("FirstHero/Right");
  Tap("FirstHero/Pick");
  AwaitStage();
  // The stage returns without a choice, so there is nothing to confirm yet.
  EXPECT_FALSE(Find("FirstHero/Pick"));
}

TEST_F(FirstHeroTest, ASecondOfferTakesThePlaceOfTheFirst) {
  Text picked;
  PickHeroScene::Create({"h_bulldog", "h_wolf"}, [&](const Text& id) { picked = id; });
  EXPECT_FALSE(Find("FirstHero/Right"));
  Tap("FirstHero/Left");
  EXPECT_GT(Light(0), 0.5f);
  Tap("FirstHero/Middle");
  Tap("FirstHero/Pick");
  EXPECT_EQ(picked, "h_wolf");
  // The new offer reports to its own callback, so no hero is selected for the player.
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), "");
}

TEST_F(FirstHeroTest, DISABLED_Pictures) {
  Tap("FirstHero/Middle");
  SaveShapes("first-hero-en");
  SetLanguage("ar");
  SaveShapes("first-hero-ar");
}

}  // namespace
}  // namespace game
