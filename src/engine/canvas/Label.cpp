/*
 * Completes the text style with a label's own fields, swapping left and right for right-to-left
 * text where swapsSides asks for it.
 */
#include "engine/canvas/Label.h"

namespace engine {

REGISTER(Label);

TextStyle Label::Style() const {
  TextStyle style = TextGraphic::Style();
  style.align = ShownAlignment();
  style.isRightToLeft = rightToLeft;
  style.hasMarkup = richText;
  return style;
}

TextAlign Label::ShownAlignment() const {
  constexpr int kSides = 1 | 4;
  bool isAtSide = int(alignment) & kSides;
  // Flipping both bits turns 1 into 4 and 4 into 1.
  return swapsSides && rightToLeft && isAtSide ? TextAlign(int(alignment) ^ kSides) : alignment;
}

Color Label::OutlineColor(const Material& look) const {
  return outlineColor ? *outlineColor : TextGraphic::OutlineColor(look);
}

}  // namespace engine
