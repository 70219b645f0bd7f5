#include "ui/localization/WrittenText.h"

#include "engine/canvas/Label.h"
#include "engine/input/ScreenKeyboard.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"

namespace game::WrittenText {

Text For(LocalizedTextMesh& label, const Text& written) {
  Text plain = Label::Harmless(written.Cut(ScreenKeyboard::kLongest).Replace("\n", " "));
  bool isRightToLeft = HasRightToLeftLetters(plain);
  LocalizedScene::Inst()->Unregister(&label);
  label.Refresh();
  label.TextMesh()->rightToLeft = isRightToLeft;
  return isRightToLeft ? LocalizationOrder::TurnRound(plain) : plain;
}

void FitWidth(LocalizedTextMesh& label, float widest) {
  Label& text = *label.TextMesh();
  text.GetRect()->SetSize(Axis::X, std::min(std::ceil(text.PreferredSize(Axis::X)) + 1, widest));
}

}  // namespace game::WrittenText
