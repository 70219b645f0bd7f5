#include "onboarding/tutorial/TutorialManager.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

using TutorialTest = MenuTest;

TEST_F(TutorialTest, IsSkipped) {
  Enter();
  UISceneLoader::LoadScene("Tutorial");
  Await([&] { return bool(Find("Front/Skip")); });
  Save("tutorial-start");
  Tap("Front/Skip");
  Run(0.5);
  TapText("Skip");
  AwaitMenu();
  EXPECT_TRUE(TutorialManager::IsTutorialFinished.Value());
}

}  // namespace
}  // namespace game
