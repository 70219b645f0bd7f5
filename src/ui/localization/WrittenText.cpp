/*
 * Prepares text typed by a player and sizes labels to their text.
 */
#include "ui/localization/WrittenText.h"

#include "engine/canvas/Label.h"
#include "engine/input/ScreenKeyboard.h"
#include "ui/localization/LocalizedText.h"

namespace game::WrittenText {

Text Of(const Text& written) {
  return TextMarkup::Written(Label::Harmless(written.Cut(ScreenKeyboard::kLongest).Replace("\n", " ")));
}

void FitWidth(LocalizedTextMesh& label, float widest) {
  Label& text = *label.TextMesh();
  // Rounded up with 1 to spare: a width of 80.2 gives 82, unless widest is less.
  text.GetRect()->SetSize(Axis::X, std::min(std::ceil(text.PreferredSize(Axis::X)) + 1, widest));
}

}  // namespace game::WrittenText
