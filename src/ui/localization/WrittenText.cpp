#include "ui/localization/WrittenText.h"

#include "engine/canvas/Label.h"
#include "engine/input/ScreenKeyboard.h"
#include "ui/localization/LocalizationOrder.h"

namespace game::WrittenText {

Text For(Label& label, const Text& written) {
  Text plain = Label::Harmless(written.Cut(ScreenKeyboard::kLongest).Replace("\n", " "));
  label.rightToLeft = HasRightToLeftLetters(plain);
  return label.rightToLeft ? LocalizationOrder::FixOrder(plain) : plain;
}

}  // namespace game::WrittenText
