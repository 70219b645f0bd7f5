#pragma once

#include "engine/canvas/Graphic.h"
#include "engine/text/TextLayout.h"

namespace engine {

// What all texts of an interface share. Its members may be written at any time; letters are laid out again only when
// something has changed.
class TextGraphic : public Graphic {
  DESCRIBED(TextGraphic, Graphic)

 public:
  TextGraphic() { touchable = false; }

  FIELD(text, Text);
  FIELD(fontSize, float) = 36;
  FIELD(smallestSize, float) = 0;     // down to this size it shrinks until it fits; 0: it doesn't
  FIELD(endsWithDots, bool) = false;  // what doesn't fit, however small, gives way to "…"
  FIELD(font, Ref<Font>);             // none: Fonts/Default
  FIELD(wraps, bool) = true;
  std::pair<int, int> underlined;  // from one byte of the text to before another

  float PreferredSize(Axis axis) const override;  // its height within its present width
  float PreferredHeight(float width) const;
  TextLayout& Layout();            // within its rectangle
  Vector3 PlaceOfCaret(int byte);  // in the middle of its line, from the pivot

  void Draw(DrawList& list) override;

 protected:
  virtual TextStyle Style() const;  // without a box
  TextStyle StyleForMeasuring() const;
  virtual Color OutlineColor(const Material& look) const;
  const char* UsualMaterial() const override { return "Materials/Text"; }

 private:
  struct Layer;
  void Draw(const Layer& layer, DrawList& list, QuadStyle style);
  void DrawSprites(DrawList& list);
  void DrawUnderline(DrawList& list);
  Material* Pictures();

  TextLayout m_Shown;
  mutable TextLayout m_Wide, m_High;  // for measuring
  Ref<Material> m_Pictures;
};

}  // namespace engine
