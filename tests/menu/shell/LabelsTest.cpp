/*
 * Measures how far the menu's texts are shrunk to fit, in each language and on the screens reached
 * by kWays, and fails where one falls below the least scale. Measurements gather in one map over a
 * language's whole round and are judged together at its end.
 */
#include <map>

#include "Ways.h"
#include "engine/canvas/Label.h"
#include "support/menu/MenuTest.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

constexpr float kLeast = 0.75f;  // of the size that a text was given: less is hard to read on a phone

struct LabelsTest : MenuTest {
  std::map<std::string, float> smallest;  // by place and words

  void Measure(Inactive inactive = ActiveOnly) {
    for (const Ref<TextGraphic>& label : Scenes::FindAll<TextGraphic>(inactive)) {
      if (label->text.IsEmpty()) continue;
      // Starting at 1 means that only shrinking is recorded; the same words at the same place keep
      // their smallest scale across visits.
      const auto [known, isNew] = smallest.try_emplace(Place(*label), 1.0f);
      known->second = std::min(known->second, label->Layout().Scale());
    }
  }
  static std::string Place(const TextGraphic& label) {
    std::string path = label.text.Str();
    const Transform* place = label.GetTransform();
    for (int i = 0; place && i < 5; ++i, place = place->Parent()) path = place->Name().Str() + "/" + path;
    return path;
  }
};

TEST_F(LabelsTest, KeepTheirSizeInEveryLanguage) {
  Enter();
  ClaimRoadUpTo(50);
  for (const Text& language : Localization::Preset()->GetAllLanguages()) {
    SetLanguage(language);
    Run(0.1);
    Measure();
    for (const auto& [screen, taps] : kWays) {
      for (const char* button : taps) Tap(button);
      Measure();
      for (size_t step = 0; step < taps.size(); ++step) Back();
    }
    Measure(WithInactive);  // windows and panels that open on these screens
    // The exchange empties the map for the next language while the loop reads the old contents.
    for (const auto& [place, scale] : std::exchange(smallest, {}))
      EXPECT_GE(scale, kLeast) << language.Str() << ": " << place;
  }
}

TEST_F(LabelsTest, AnswersGrowWithTheirWords) {
  Enter();
  UIPopup::Main()->Clear().AddButton(LoKeys::No).AddButtonWithText("Let me think", {}, ButtonStyle::Green).Open();
  Run(0.3);
  const float usual = Find("Answers/Default")->Size().x, wide = Find("Answers/Green")->Size().x;
  EXPECT_GT(wide, usual);
  EXPECT_LE(wide, 360);
  // A scale of 1 shows that the button widened for the words instead of shrinking them.
  EXPECT_EQ(Find("Green/Label")->Get<Label>()->Layout().Scale(), 1);
}

}  // namespace
}  // namespace game
