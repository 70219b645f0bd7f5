/*
 * Checks components that show a number in a label: one that writes it directly, one that counts
 * towards an end and one that runs as a timer. Each writes through a LocalizedTextMesh, which may
 * hold the digits turned round, so Shown reads the label's text while Value gives the number. Run
 * moves game time on, and counting and timing depend on it.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/Localization.h"
#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/numbers/UITimerText.h"

namespace game {
namespace {

struct NumericalTextTest : TestWorld {
  template <class T>
  T* AddNumber() {
    // The number, its label and its text share one object, and the text is linked by hand because
    // no prefab does it here.
    Object* object = NewObject("Number", Add<Canvas>());
    object->AddComponent<Label>();
    T* number = object->AddComponent<T>();
    number->text = object->AddComponent<LocalizedTextMesh>();
    return number;
  }
  static Text Shown(const UINumericalText* number) { return number->text->GetTextValue(); }
};

TEST_F(NumericalTextTest, ArabicDigitsAreTurnedForTheLabel) {
  Clone(Resources::Load<Localization>("Prefabs/Services/Localization"));
  auto number = AddNumber<UINumericalText>();
  number->SetValue(125);
  EXPECT_EQ(Shown(number), "125");
  Localization::Preset()->SetLanguage("ar");
  number->SetValue(126);
  EXPECT_EQ(Shown(number), "621");
  EXPECT_EQ(number->Value(), 126);
}

TEST_F(NumericalTextTest, CountsToItsEnd) {
  auto number = AddNumber<UINumericalTextTweener>();
  number->ease = Ease::Linear;
  int begun = 0, ended = 0, called = 0;
  number->onTweenStarted.Add([&] { ++begun; });
  number->onTweenCompleted.Add([&] { ++ended; });
  // Half a second passes before the count begins, then it takes one second: 100 after 0.5, about
  // 150 after 1.0 and 200 by 1.6.
  number->Tween(100, 200, 0.5f, [&] { ++called; });
  EXPECT_EQ(Shown(number), "100");
  Run(0.5);
  EXPECT_EQ(Shown(number), "100");
  Run(0.5);
  EXPECT_NEAR(number->Value(), 150, 3);
  Run(0.6);
  EXPECT_EQ(Shown(number), "200");
  // It starts from the value shown, 200, and the callback of the first count is not called again.
  number->Tween(300);
  Run(1.1);
  EXPECT_EQ(Shown(number), "300");
  EXPECT_EQ(std::tuple(begun, ended, called), std::tuple(2, 2, 1));

  // A step of 0.005 is too small to count. The value is set at once, with no events and no
  // callback.
  number->Tween(300.005f, [&] { ++called; });
  EXPECT_EQ(number->Value(), 300.005f);
  number->ease = Ease::Unset;
  Run(1.1);
  EXPECT_EQ(std::tuple(begun, ended, called), std::tuple(2, 2, 1)) << "there was nothing to count";

  auto jumping = AddNumber<UINumericalTextTweener>();
  jumping->ease = Ease::Unset;
  // Without an ease it jumps straight to its end, and no tween is set up.
  jumping->Tween(5, 7, [&] { ++called; });
  EXPECT_EQ(Shown(jumping), "7");
  EXPECT_FALSE(jumping->IsInitialized());
}

TEST_F(NumericalTextTest, TimersRunInGameTime) {
  auto timer = AddNumber<UITimerText>();
  timer->formatedValue.format = FormatType::TimeShort_MM_SS;
  int called = 0;
  timer->Begin(10, [&] { ++called; });
  Run(2);
  EXPECT_EQ(Shown(timer), "0:08");
  Run(7.9);
  EXPECT_EQ(called, 0);
  Run(0.2);
  EXPECT_EQ(called, 1);
  EXPECT_EQ(Shown(timer), "");
  EXPECT_EQ(timer->State(), TimerState::Idle);

  timer->clearOnComplete = false;
  timer->Begin(Timekeeper::Stopwatch, 2, 5, [&] { ++called; });
  Run(1);
  EXPECT_EQ(Shown(timer), "0:02");
  EXPECT_NEAR(timer->Elapsed(), 2, 0.05);
  // Paused, the timer keeps its text however long the game runs on.
  timer->Pause();
  Run(5);
  EXPECT_EQ(Shown(timer), "0:02");
  // Finish calls back even while paused, whereas Stop further down drops the callback for good.
  timer->Finish();
  EXPECT_EQ(called, 2);
  timer->Begin(1, [&] { ++called; });
  timer->Stop();
  Run(2);
  EXPECT_EQ(called, 2);
}

}  // namespace
}  // namespace game
