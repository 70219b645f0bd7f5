/*
 * Lays a text by its anchor, with mark-up off.
 */
#include "engine/canvas/PlainLabel.h"

namespace engine {

REGISTER(PlainLabel);

TextStyle PlainLabel::Style() const {
  constexpr int kSides[] = {1, 2, 4}, kHeights[] = {256, 4096, 1024};
  TextStyle style = TextGraphic::Style();
  // MiddleRight is 5: column 2, row 1, so 4 + 4096.
  style.align = TextAlign(kSides[int(anchor) % 3] + kHeights[int(anchor) / 3 % 3]);
  style.hasMarkup = false;
  return style;
}

}  // namespace engine
