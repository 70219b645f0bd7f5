/*
 * Shows seven texts in each language, saves a picture of them and checks that names and numbers
 * still read from left to right, even where the language runs the other way. Seen() turns the laid
 * out label back into text by position, so the check covers what is on screen and not the stored
 * string.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/numbers/FormattedNumber.h"

namespace game {
namespace {

// Latin letters and digits as they stand from left to right.
std::string Seen(Label& label) {
  std::vector<std::pair<float, char>> letters;
  bool isTag = false;
  for (int i = 0; i < label.text.Size(); ++i) {
    char c = label.text.Str()[size_t(i)];
    // Skips what stands between the angle brackets, or the digits of a size tag such as 90 would
    // be taken for text.
    if (c == '<' || c == '>') isTag = c == '<';
    if (!isTag && std::isalnum(uint8_t(c))) letters.emplace_back(label.Layout().PlaceOf(i).x, c);
  }
  // The order in the string may differ from that on screen, so the letters are sorted by x.
  std::sort(letters.begin(), letters.end());
  std::string seen;
  for (auto [x, c] : letters) seen += c;
  return seen;
}

TEST_F(PictureWorld, NamesAndNumbersReadAlikeInEveryLanguage) {
  Clone(Resources::Load<Localization>("Prefabs/Services/Localization"));
  Canvas* canvas = Add<Canvas>();
  std::vector<LocalizedTextMesh*> texts;
  for (int i = 0; i < 7; ++i) {
    Object* object = NewObject("Text", canvas);
    auto label = object->AddComponent<Label>();
    label->fontSize = 60;
    label->GetRect()->SetSize(Vector2(1800, 140));
    // Seven lines, 150 apart, from 450 down to -450.
    label->GetRect()->SetAnchoredPosition(Vector2(0, 450 - 150 * float(i)));
    texts.push_back(object->AddComponent<LocalizedTextMesh>());
    LocalizedScene::Inst()->Register(texts.back());
  }
  texts[0]->SetMaterialType(FontMaterialType::OutlineMax);
  auto fix = [](const Text& text) { return LocalizationOrder::FixOrder(text); };
  for (const Text& language : Localization::Preset()->GetAllLanguages()) {
    SCOPED_TRACE(language.Str());
    Localization::Preset()->SetLanguage(language);
    FormattedNumber time;
    time.format = FormatType::TimeDD_HH_MM_SS;
    texts[0]->SetKey("#unable_to_connect");
    texts[1]->SetKey("The combination is 1234.");
    // 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds, so each part has a different
    // number and a swap is easy to see.
    texts[2]->SetTextValue(fix(time.UpdateValue(93784)));
    texts[3]->SetTextValue(
        Format(Localization::Translate("{0} joined the team"), fix("<color=#FFD34D>Max Power</color>")));
    texts[4]->SetTextValue(fix(Format(Localization::Translate("{0} seconds left."), "<size=90>30</size>")));
    texts[5]->SetTextValue(fix(Localization::Translate("Hats") + " 12/34"));
    texts[6]->SetTextValue(fix("v5.6 (78%)"));
    // Lays out the new texts before they are saved and measured.
    Frame();
    Save("language-" + language.Str());
    // Seen() drops spaces and signs, so "12/34" is sought as "1234" and "v5.6 (78%)" as "v5678".
    // They are sought within the line, because the translation around them may have Latin letters
    // too.
    for (auto [i, wanted] : {std::pair(3, "MaxPower"), {4, "30"}, {5, "1234"}, {6, "v5678"}})
      EXPECT_NE(Seen(*texts[size_t(i)]->TextMesh()).find(wanted), std::string::npos) << wanted;
  }
}

}  // namespace
}  // namespace game
