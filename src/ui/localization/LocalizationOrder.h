#pragma once

#include "engine/base/Format.h"
#include "foundation/core/Engine.h"

namespace game {

// Labels of right-to-left languages lay out a whole text from the right, letter by letter. So that numbers read as
// usual, code turns them round before it shows them or puts them into a translated text:
//   label->SetTextValue(LocalizationOrder::FixOrder(trophies));
//   label->SetTextValue(Format(XRequired.Value(), LocalizationOrder::FixOrder(trophies)));
// In other languages every text comes back as it is. What people write is not turned: see PlayerName and WrittenText.
class LocalizationOrder {
 public:
  static bool IsRightToLeft();

  // Arabic or Hebrew words stay as they are, and so do tags and what people wrote.
  static Text FixOrder(const Text& text);
  template <class Number>
  requires std::is_arithmetic_v<Number>
  static Text FixOrder(Number number) { return FixOrder(ToText(number)); }
  static Text TurnRound(const Text& text);  // the same in any language; it undoes itself
};

}  // namespace game
