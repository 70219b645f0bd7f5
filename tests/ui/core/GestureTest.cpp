/*
 * Feeds touches and keys to a UIGestureManager and checks which gestures it tells, then raises
 * gestures directly to see when a UIGestureListener passes them on. Input is set between frames
 * and takes effect as frames run, so each check comes after a Run or a Frame.
 */
#include "ElementStage.h"
#include "engine/input/Input.h"
#include "ui/core/UIGestureListener.h"

namespace game {
namespace {

TEST_F(ElementStage, GesturesAreTold) {
  auto manager = Add<UIGestureManager>();
  std::string told;
  UIGestureManager::OnAnyEvent->Add([&](const GestureEvent& gesture) { told += EnumText(gesture.type) + " "; });
  // A finger rests for so many seconds, then moves by way in pixels and lifts within the same
  // frame.
  struct Case {
    Vector2 way;
    double seconds;
    const char* told;
  };
  // Holding still for 0.3 s is a tap and for 0.5 s a long tap. A way of 12 pixels is still a tap,
  // one of 22 a swipe, however long the finger has rested before. The longer axis gives the
  // direction, and at {-30, 30}, where both are equal, the horizontal one wins.
  for (const Case& c : {Case{{0, 0}, 0.3, "OnTap "},
                        {{3, 3}, 0.3, "OnTap "},
                        {{0, 0}, 0.5, "OnLongTap "},
                        {{12, 0}, 0.2, "OnTap "},  // a thumb rolls
                        {{22, 5}, 0.2, "OnSwipeRight "},
                        {{-30, 30}, 0.2, "OnSwipeLeft "},
                        {{-10, 30}, 0.2, "OnSwipeUp "},
                        {{10, -30}, 0.5, "OnSwipeDown "}}) {
    told = "";
    Input::Press(1, {100, 100});
    Run(c.seconds);
    Input::MoveTo(1, Vector2(100, 100) + c.way);
    Input::Release(1);
    Run(0.1);
    EXPECT_EQ(told, c.told) << c.way.x << " " << c.way.y;
  }
  // A quick one on a slow device comes with the click, or it would close what that has opened.
  told = "";
  Input::Press(1, {100, 100});
  Input::Release(1);
  Frame();
  EXPECT_EQ(told, "OnTap ");
  Run(0.1);
  EXPECT_EQ(told, "OnTap ");

  told = "";
  Input::PressKey(Key::Escape);
  Run(0.1);
  EXPECT_EQ(told, "OnBackButtonPressed ");

  // While it moves, each 20 pixels are a swipe.
  DestroyNow(manager);
  manager = AddHidden<UIGestureManager>("Gestures");
  manager->detectSwipesOnlyOnRelease = false;
  manager->GetObject()->SetActive(true);
  told = "";
  Input::Press(1, {100, 100});
  Run(0.1);
  // At 130 the finger is 30 pixels from its start, which makes a swipe, and counting begins anew
  // from there. 145 is just 15 further, and 160 makes the second.
  for (float x : {115, 130, 145, 160}) {
    Input::MoveTo(1, {x, 100});
    Run(0.1);
  }
  EXPECT_EQ(told, "OnSwipeRight OnSwipeRight ");
}

TEST_F(ElementStage, GestureListenersOfShownElementsLeadOn) {
  Add<UIGestureManager>();
  auto element = AddHidden<UIElement>("Chat");
  Animate(element->onShowAnimations, element, {0.2f});
  auto listener = element->GetObject()->AddComponent<UIGestureListener>();
  // The types are flags: this entry hears taps and swipes up, and the long tap below passes it by.
  listener->kadraEvents.Add({.when = GestureType(int(GestureType::OnTap) | int(GestureType::OnSwipeUp))});
  int count = 0;
  listener->kadraEvents[0].kadraEvent.Add([&] { ++count; });
  Add<UICanvas>();
  auto raise = [](GestureType type) { UIGestureManager::RaiseOnGestureEvent({.type = type}); };
  element->Show();
  raise(GestureType::OnTap);
  EXPECT_EQ(count, 0) << "it is still appearing";
  Run(0.3);
  raise(GestureType::OnTap);
  raise(GestureType::OnSwipeUp);
  raise(GestureType::OnLongTap);
  EXPECT_EQ(count, 2);
  // Neither a hidden nor a destroyed element may react, so the count stays at 2.
  element->Hide();
  raise(GestureType::OnTap);
  DestroyNow(element->GetObject());
  raise(GestureType::OnTap);
  EXPECT_EQ(count, 2);
}

}  // namespace
}  // namespace game
