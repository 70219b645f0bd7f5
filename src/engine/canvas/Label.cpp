#include "engine/canvas/Label.h"

namespace engine {

REGISTER(Label);

TextStyle Label::Style() const {
  TextStyle style = TextGraphic::Style();
  style.align = alignment;
  style.isRightToLeft = rightToLeft;
  style.hasMarkup = richText;
  return style;
}

Color Label::OutlineColor(const Material& look) const {
  return outlineColor ? *outlineColor : TextGraphic::OutlineColor(look);
}

}  // namespace engine
