#pragma once

#include "engine/canvas/TextGraphic.h"

namespace engine {

// A text with mark-up (see TextMarkup.h).
class Label : public TextGraphic {
  DESCRIBED(Label, TextGraphic)

 public:
  FIELD(alignment, TextAlign) = TextAlign::MiddleCenter;
  FIELD(rightToLeft, bool) = false;           // the whole text, digits too: this is not bidi
  FIELD(swapsSides, bool) = false;            // left is right while it is laid out from the right
  FIELD(richText, bool) = true;               // obeys mark-up
  FIELD(overlay, bool) = false;               // in the world: in front of everything
  FIELD(outlineColor, std::optional<Color>);  // else its material's

  TextAlign ShownAlignment() const;

  // For what other players wrote: their "<" is drawn, never obeyed.
  static Text Harmless(const Text& text) { return TextMarkup::Harmless(text); }

 protected:
  TextStyle Style() const override;
  Color OutlineColor(const Material& material) const override;
  const char* UsualMaterial() const override { return overlay ? "Materials/TextOverlay" : "Materials/Text"; }
};

}  // namespace engine
