/*
 * Measures a text and draws it from its layout. Style gathers the fields, Layout adds the
 * rectangle's size as the box, and the drawing methods read the pieces that result. Letters go
 * first, as up to three layers of the same quads, then sprites, then the underline. Measuring uses
 * layouts of its own, so that it leaves the one on screen alone.
 */
#include "engine/canvas/TextGraphic.h"

#include "engine/graphics/DrawList.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(TextGraphic);

namespace {

constexpr float kBold = 0.018f;  // how much thicker, in parts of the font's size

}  // namespace

TextStyle TextGraphic::Style() const {
  return {.font = font, .size = fontSize, .smallest = smallestSize, .wraps = wraps, .endsWithDots = endsWithDots};
}

TextStyle TextGraphic::StyleForMeasuring() const {  // how much it would like to have
  TextStyle style = Style();
  // Measured at full size and length, else a text already shrunk or cut would ask for too little.
  style.smallest = 0;
  style.endsWithDots = false;
  return style;
}

Color TextGraphic::OutlineColor(const Material& look) const { return look.GetColor("_OutlineColor"); }

TextLayout& TextGraphic::Layout() {
  TextStyle style = Style();
  // Read anew at each call, so a changed rectangle counts from the next one on.
  style.box = GetRect()->Size();
  m_Shown.Lay(text, style);
  return m_Shown;
}

Vector3 TextGraphic::PlaceOfCaret(int byte) {
  constexpr float kMiddle = 0.36f;  // parts of the font's size
  Rect rect = GetRect()->LocalRect();
  Vector2 place = Layout().PlaceOf(byte);
  // The layout counts from the upper left corner, the result from the pivot. At size 50 and scale
  // 1 the caret's middle is 18 units above the piece's place.
  return {rect.x + place.x, rect.Max().y + place.y + fontSize * Layout().Scale() * kMiddle, 0};
}

float TextGraphic::PreferredSize(Axis axis) const {
  // Height follows from the present width, so the width has to be settled before this is asked.
  if (axis == Axis::Y) return PreferredHeight(GetRect()->Size().x);
  m_Wide.Lay(text, StyleForMeasuring());
  return m_Wide.Size().x;
}

float TextGraphic::PreferredHeight(float width) const {
  TextStyle style = StyleForMeasuring();
  style.box = {width, 0};
  m_High.Lay(text, style);
  return m_High.Size().y;
}

// The same letters, drawn once for each: shadow, outline, face. Measures are parts of the font's size.
struct TextGraphic::Layer {
  Vector2 offset;
  float thickness, softness;
  std::optional<Color> color;  // else the letters' own
};

void TextGraphic::Draw(DrawList& list) {
  Ref<Material> look = MaterialForDrawing(), common = Usual();
  if (!look || !common || text.IsEmpty()) return;
  // How a text looks stands in its corners, so that texts of many materials take one call to the driver.
  bool isCommon = look->shader == common->shader && look->GetInt("_StencilComp") == common->GetInt("_StencilComp");
  // A material with another shader or stencil comparison can't share the common one and is drawn
  // with its own.
  QuadStyle style{.material = isCommon ? common.Get() : look.Get()};
  float thickness = font ? font->thickness : 0, outline = look->GetFloat("_OutlineWidth");
  if (Color shadow = look->GetColor("_UnderlayColor"); shadow.a > 0) {
    Vector2 offset(look->GetFloat("_UnderlayOffsetX"), look->GetFloat("_UnderlayOffsetY"));
    Draw({offset, thickness + outline, look->GetFloat("_UnderlaySoftness"), shadow}, list, style);
  }
  // Lies under the face and reaches further: with a thickness of 0.02 and an outline of 0.1 it has
  // 0.12, and only the rim stays visible.
  if (outline > 0) Draw({{}, thickness + outline, 0, OutlineColor(*look)}, list, style);
  Draw({{}, thickness, 0, {}}, list, style);
  DrawSprites(list);
  if (underlined.first < underlined.second) DrawUnderline(list);
}

// Splits the pieces into runs that share a texture, as one call to AddQuads takes a single one.
// The first loop counts a run, the second fills its corners.
void TextGraphic::Draw(const Layer& layer, DrawList& list, QuadStyle style) {
  TextLayout& layout = Layout();
  std::span<TextLayout::Piece> pieces = layout.Pieces();
  Rect rect = GetRect()->LocalRect();
  Vector2 corner(rect.x, rect.Max().y);
  auto textureOf = [](TextLayout::Piece& piece) -> Texture* {
    if (!piece.face) return nullptr;
    // Kept in the piece, so the next layer needn't look it up.
    if (!piece.shape) piece.shape = &piece.face->GlyphAt(piece.glyph);
    return piece.shape->texture;
  };
  for (size_t first = 0, end; first < pieces.size(); first = end) {
    int count = 0;
    style.texture = nullptr;
    for (end = first; end < pieces.size(); ++end) {
      Texture* texture = textureOf(pieces[end]);
      // What has no texture doesn't end a run: A, A, blank, B gives a run of three pieces with two
      // quads, then one from B.
      if (!texture) continue;
      if (style.texture && texture != style.texture) break;
      style.texture = texture;
      ++count;
    }
    // A run ends early only at a second texture, so a count of 0 means that nothing is left to
    // draw.
    if (!count) return;
    DrawVertex* vertex = list.AddQuads(style, count);
    for (size_t i = first; i < end; ++i) {
      const TextLayout::Piece& piece = pieces[i];
      // Has to skip just what the count left out, since four corners are written for each quad
      // counted.
      if (!piece.shape || !piece.shape->texture) continue;
      const TextLook& look = layout.LookOf(piece);
      float size = look.size * layout.Scale();
      Rect place = piece.shape->place, uv = piece.shape->uv;
      Vector2 low = corner + piece.place + (place.Min() + layer.offset) * size, high = low + place.Size() * size;
      Vector2 extra(layer.thickness + (look.isBold ? kBold : 0), layer.softness);
      extra *= GlyphAtlas::kPerSize;
      Color shown = layer.color ? *layer.color : look.color ? *look.color : color;
      // Fades shadow, outline and coloured letters along with the whole text: 0.5 under 0.5 gives
      // 0.25. The plain colour already holds its alpha and mustn't be multiplied twice.
      if (layer.color || look.color) shown.a *= color.a;
      *vertex++ = {low, uv.Min(), extra, shown};
      *vertex++ = {Vector2(low.x, high.y), {uv.x, uv.Max().y}, extra, shown};
      *vertex++ = {high, uv.Max(), extra, shown};
      *vertex++ = {Vector2(high.x, low.y), {uv.Max().x, uv.y}, extra, shown};
    }
  }
}

Material* TextGraphic::Pictures() {
  if (!m_Pictures) m_Pictures = Resources::Load<Material>("Materials/Interface");
  return m_Pictures.Get();
}

void TextGraphic::DrawSprites(DrawList& list) {
  TextLayout& layout = Layout();
  Rect rect = GetRect()->LocalRect();
  for (const TextLayout::Piece& piece : layout.Pieces()) {
    const TextLook& look = layout.LookOf(piece);
    // Pieces with a face are letters, which the layers have drawn.
    if (piece.face || !look.sprite) continue;
    Sprite::Place picture = look.sprite->Where();
    float width = piece.advance * layout.Scale();
    // At least 1 each way, so the division below is sound. A sprite of 64 by 32 in a piece 30 wide
    // becomes 15 high.
    Vector2 area = Max(look.sprite->Area(), Vector2(1));
    Rect place(Vector2(rect.x, rect.Max().y) + piece.place, {width, width * area.y / area.x});
    AddQuad(list, {.material = Pictures(), .texture = picture.texture}, place, picture.uv, Color(1, 1, 1, color.a));
  }
}

void TextGraphic::DrawUnderline(DrawList& list) {
  constexpr float kBelow = 0.22f, kThickness = 0.06f;  // parts of the font's size
  TextLayout& layout = Layout();
  const Rect rect = GetRect()->LocalRect();
  const float size = fontSize * layout.Scale();
  for (const TextLayout::Piece& piece : layout.Pieces()) {
    const int byte = layout.ByteOf(piece);
    // The end is left out: (2, 5) underlines the pieces at bytes 2, 3 and 4.
    if (byte < underlined.first || byte >= underlined.second) continue;
    // Takes the piece's own offset back out, so the line follows the pen and not the shifted
    // glyph.
    const Vector2 pen = piece.place - piece.offset * layout.Scale();
    // At size 50 its lower edge is 11 units below the pen, and it is 3 thick.
    const Rect line(rect.x + pen.x, rect.Max().y + pen.y - kBelow * size, piece.advance * layout.Scale(),
                    kThickness * size);
    AddQuad(list, {.material = Pictures()}, line, {}, color);
  }
}

}  // namespace engine
