/*
 * Plays spotlight walks over real menu buttons and checks what they cover, which taps they take
 * and when they give way. WalkOver builds a scenario whose callbacks write into story, so "a( step
 * ) " means that walk a began, completed one step and finished. Tests hand such walks to the one
 * UITutorialManager, let time run, tap, and compare the story with the screen.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "menu/shell/MenuManager.h"
#include "missions/panel/MissionsUI.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "support/menu/MenuTest.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct SpotlightTest : MenuTest {
  void SetUp() override {
    Enter();
    Run(0.5);
  }
  static UITutorialManager& Spotlight() { return *UITutorialManager::Inst(); }
  // Makes one step per path, centred on that widget and with its Clickable as target. The widgets
  // must be on screen already, since Find is dereferenced here and not when the walk plays.
  Shared<TutorialScenario> WalkOver(const Text& id, std::initializer_list<const char*> paths) {
    auto walk = Shared<TutorialScenario>::Make();
    walk->id = id;
    for (const char* path : paths)
      walk->steps.Add({.position = Find(path), .radius = 240, .uiClickTarget = Find(path)->Get<Clickable>()});
    walk->onStart.Add([=, this] { story += id + "( "; });
    walk->onStepComplete.Add([this] { story += "step "; });
    walk->onFinish.Add([this] { story += ") "; });
    return walk;
  }
  Text story = "";
};

TEST_F(SpotlightTest, OnlyItsOpeningTakesTapsAndPassesThemOnWhereItIsTold) {
  Shared<TutorialScenario> walk = WalkOver("a", {"Home/Shop", "Home/Heroes"});
  // Only the second step passes its tap on to the button below; the first merely explains. That is
  // why the graphic over Play differs: "Anywhere" in the first step, "Dark" in the second.
  walk->steps[1].callback = StepCallback::UIClick;
  Spotlight().Play(walk, true, false);
  Run(1.5);
  EXPECT_LT(Distance(Spotlight().CirclePosition(), Find("Home/Shop")->Position()), 5);
  EXPECT_NEAR(Spotlight().CircleSize().x, 240, 10);
  auto coverOfPlay = [this] { return Canvas::GraphicAt(Vector2(Find("Home/Play")->Position()))->Name(); };
  EXPECT_EQ(coverOfPlay(), "Anywhere") << "a step that only explains";

  // The second call comes too soon and must be ignored: the walk stands at index 1 afterwards and
  // has not run past its two steps.
  Spotlight().StepForward();
  Spotlight().StepForward();
  Run(1.5);
  EXPECT_EQ(Spotlight().CurrentStep(), 1);
  EXPECT_EQ(coverOfPlay(), "Dark");
  EXPECT_EQ(CurrentScreen(), "Home");
  Tap("Spotlight/Opening");
  EXPECT_EQ(CurrentScreen(), "Heroes");
  EXPECT_EQ(story, "a( step step ) ");
  Tap("Heroes/Back");
}

TEST_F(SpotlightTest, EnterAnswersItAndNotTheButtonBelowThatWasClickedLast) {
  Tap("Home/Shop");
  Back();
  Run(0.5);
  Spotlight().Play(WalkOver("a", {"Home/Heroes"}), true, false);
  Run(0.5);
  Input::PressKey(Key::Enter);
  Run(0.5);
  EXPECT_EQ(CurrentScreen(), "Home");
  EXPECT_EQ(story, "a( step ) ");
}

TEST_F(SpotlightTest, ADoubleTapLeavesTheNextStepToBeRead) {
  Spotlight().Play(WalkOver("a", {"Home/Shop", "Home/Heroes"}), true, false);
  Run(1);
  for (int tap = 0; tap < 2; ++tap) {
    // Submits directly, 0.2 s apart. Both calls reach the opening, but only the first may complete
    // a step, so the story shows one "step" and no closing bracket.
    Find("Spotlight/Opening")->Get<Clickable>()->OnSubmit(nullptr);
    Run(0.2);
  }
  EXPECT_EQ(story, "a( step ");
}

TEST_F(SpotlightTest, ItGoesAndComesWithTheScreenOfItsGoal) {
  Spotlight().Play(WalkOver("a", {"Home/Heroes"}), true, false);
  Run(1);
  // Another screen over the goal suspends the walk. After Back() it resumes at the same step, and
  // "a( " appears just once because it is not started anew.
  MenuManager::Inst()->missionsUI->uiElement->Show();
  Run(1);
  EXPECT_FALSE(Spotlight().IsPlaying());
  Back();
  Run(1);
  Tap("Spotlight/Opening");
  Run(0.5);
  EXPECT_EQ(story, "a( step ) ");
}

TEST_F(SpotlightTest, ItGivesWayToAQuestion) {
  Spotlight().Play(WalkOver("a", {"Home/Heroes"}), true, false);
  Run(1);
  UIPopup::Main()->Clear().AddTextValue("Friends?").AddButton("Ok").Open();
  Run(1);
  EXPECT_FALSE(Find("Spotlight/Opening"));
  TapText("Ok");
  Run(1);
  Tap("Spotlight/Opening");
  Run(0.5);
  EXPECT_EQ(story, "a( step ) ");
}

TEST_F(SpotlightTest, ItsFingerStaysInSight) {
  Shared<TutorialScenario> walk = WalkOver("a", {"Home/Play"});
  walk->steps[0].radius = 500;
  Spotlight().Play(walk, true, false);
  Run(2);
  const Vector3 tip = Find("Light/Finger")->Position();
  // The tip must keep a tenth of the screen's height from the right and lower edges: 100 on a
  // screen 1000 high. The wide radius would push it further out.
  const float hand = Screen::Size().y * 0.1f;
  EXPECT_LT(tip.x, Screen::Size().x - hand);
  EXPECT_GT(tip.y, hand);
}

TEST_F(SpotlightTest, WalksWaitTheirTurnAndNoneLeavesTheScreen) {
  Shared<TutorialScenario> first = WalkOver("a", {"Home/Shop"}), second = WalkOver("b", {"Home/Play"});
  first->steps[0].delay = 1;
  second->steps[0].positionOffset = Vector3(5000, 0, 0);
  // While one walk runs, another is turned down when the second argument is false and queued when
  // it is true. A walk that is already running or waiting is refused even with true.
  EXPECT_TRUE(Spotlight().Play(first, false, false));
  EXPECT_FALSE(Spotlight().Play(first, true, false));
  EXPECT_FALSE(Spotlight().Play(second, false, true));
  EXPECT_TRUE(Spotlight().Play(second, true, false));
  EXPECT_FALSE(Spotlight().Play(second, true, false));
  Tap("Spotlight/Opening");  // it counts when the delay is over
  EXPECT_EQ(story, "a( ");
  Run(3);
  EXPECT_EQ(story, "a( step ) b( ");
  // The goal was shifted by 5000 to the right, yet the circle has to stay within the screen's
  // width.
  EXPECT_LE(Spotlight().CirclePosition().x, Screen::Size().x);
  Spotlight().Stop();
  EXPECT_FALSE(Spotlight().IsPlaying());
  Tap("Home/Play");
}

}  // namespace
}  // namespace game
