/*
 * Tests a bar that fills by its value, a vibration that a button sets off, and a rect that takes
 * its size from another. The last two are built on an inactive object, which is switched on once
 * the fields are set, so that the components start with their settings. Outcomes are read from
 * counters, the fill amount, the preferences and the list of played presets.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/storage/Preferences.h"
#include "support/TestWorld.h"
#include "ui/core/UIButton.h"
#include "ui/widgets/RectSameAsTarget.h"
#include "ui/widgets/UIFilledImage.h"
#include "ui/widgets/UIVibration.h"

namespace game {
namespace {

using WidgetsTest = TestWorld;

TEST_F(WidgetsTest, BarsShowTheirValue) {
  Object* object = NewObject("Bar", Add<Canvas>());
  auto bar = object->AddComponent<UIFilledImage>();
  bar->m_Image = object->AddComponent<Image>();
  int least = 0, most = 0;
  bar->onMinValueReached.Add([&] { ++least; });
  bar->onMaxValueReached.Add([&] { ++most; });
  bar->SetMaxValue(10);
  struct Case {
    MathOperation operation;
    float given, value, fill;
  };
  for (const Case& c : {Case{MathOperation::None, 3, 3, 0.3f},
                        {MathOperation::None, 15, 10, 1},
                        {MathOperation::None, -1, 0, 0},
                        {MathOperation::MaxMinusValue, 3, 7, 0.7f}}) {
    bar->mathOperation = c.operation;
    bar->SetValue(c.given, false);
    EXPECT_EQ(bar->Value(), c.value);
    EXPECT_FLOAT_EQ(bar->m_Image->fillAmount, c.fill);
  }
  // 15 is cut to 10 and raises the upper event, -1 is cut to 0 and raises the lower one; 3 and 7
  // lie between and raise neither.
  EXPECT_EQ(std::pair(least, most), std::pair(1, 1));
  bar->mathOperation = MathOperation::None;
  // The minimum now lies above the maximum of 10. The value has to end at the maximum, with an
  // empty bar.
  bar->SetMinValue(12);
  bar->SetValue(0, false);
  EXPECT_EQ(bar->Value(), 10);
  EXPECT_EQ(bar->m_Image->fillAmount, 0);
  EXPECT_EQ(std::pair(least, most), std::pair(2, 2)) << "both ends are one";
}

TEST_F(WidgetsTest, PlayersMaySwitchVibrationsOff) {
  Haptics::Initialize();
  Object* object = NewObject("Play", Add<Canvas>());
  object->SetActive(false);
  auto button = object->AddComponent<UIButton>();
  auto vibration = object->AddComponent<UIVibration>();
  vibration->trigger = ActionTriggerBase::Trigger::OnClicked;
  vibration->type = HapticPreset::Success;
  object->SetActive(true);
  button->Press();
  UIVibration::SetIsEnabled(false);
  button->Press();
  // The default of 5 tells a stored 0 from a missing entry.
  EXPECT_EQ(Preferences::GetInt("vibrations", 5), 0);
  UIVibration::SetIsEnabled(true);
  UIVibration::Vibrate(HapticPreset::Failure);
  EXPECT_EQ(Haptics::Played(), (List{HapticPreset::Success, HapticPreset::Failure}));
}

TEST_F(WidgetsTest, RectFollowsAnother) {
  Canvas* canvas = Add<Canvas>();
  auto target = static_cast<UiRect*>(NewObject("Text", canvas)->GetTransform());
  Object* object = NewObject("Frame", canvas);
  object->SetActive(false);
  auto frame = object->AddComponent<RectSameAsTarget>();
  frame->target = target;
  frame->setHeight = false;
  frame->sizeOffset = {20, 20};
  object->SetActive(true);
  target->SetSize({300, 60});
  Run(0.2);
  // 300 + 20 gives 320. The height stays 100, as setHeight is off, whatever the target's 60 and
  // the offset's 20.
  EXPECT_EQ(static_cast<UiRect*>(object->GetTransform())->Size(), Vector2(320, 100));
}

}  // namespace
}  // namespace game
