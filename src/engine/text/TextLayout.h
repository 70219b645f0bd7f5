#pragma once

#include "engine/base/Vector2.h"
#include "engine/text/Font.h"
#include "engine/text/TextMarkup.h"
#include "engine/text/TextOrder.h"

struct hb_buffer_t;

namespace engine {

// Bits: left 1, centre 2, right 4; top 256, bottom 1024, midline 4096.
enum class TextAlign {
  UpperLeft = 257,
  UpperCenter = 258,
  UpperRight = 260,
  MiddleLeft = 4097,
  MiddleCenter = 4098,
  MiddleRight = 4100,
  LowerLeft = 1025,
  LowerCenter = 1026,
  LowerRight = 1028,
};
ENUM_NAMES(TextAlign, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
           LowerRight)

// What decides, beside the text, where its letters lie.
struct TextStyle {
  Ref<Font> font;
  float size = 36;
  float smallest = 0;  // down to this size it shrinks until it fits; 0: it doesn't
  TextAlign align = TextAlign::UpperLeft;
  bool isRightToLeft = false;  // the whole text, digits too (see TextOrder)
  bool hasMarkup = true;
  bool wraps = true;          // at the box's width
  bool endsWithDots = false;  // what doesn't fit, however small, gives way to "…"
  Vector2 box;

  bool operator==(const TextStyle&) const = default;
};

// The letters of a text in their places, counted from the upper left corner of its box; y is up.
class TextLayout {
 public:
  struct Piece {
    const FontFace* face;  // none for sprites and breaks
    uint32_t glyph;
    int letter;
    float advance;
    Vector2 offset;                // from the pen
    Vector2 place = {};            // on the base line; of a sprite: its lower left corner
    const Glyph* shape = nullptr;  // for whoever draws it
  };

  void Lay(const Text& text, const TextStyle& style);  // does nothing when all is as it was
  std::span<Piece> Pieces() { return m_Pieces; }
  const TextLook& LookOf(const Piece& piece) const;
  int ByteOf(const Piece& piece) const { return m_Markup.Letters()[size_t(piece.letter)].byte; }
  Vector2 Size() const { return m_Size; }  // that the text takes
  float Scale() const { return m_Scale; }  // of all sizes, where it had to shrink
  Vector2 PlaceOf(int byte) const;         // of the pen before the letter that begins there

 private:
  struct Line {
    int first, end;
    float width, height;
  };
  bool Fits() const;
  void Shorten();
  void Shape(std::string_view text);
  void MirrorWhatWasTurned();
  void ShapeRun(int first, int end, const FontFace& face, hb_buffer_t* buffer);
  void Break();
  void EndLine(int first, int end);
  float LeftOf(float width, int side) const;
  void Place();
  void PlaceLine(const Line& line, Vector2 pen);

  std::string m_Text;
  TextStyle m_Style;
  TextMarkup m_Markup;
  std::vector<uint32_t> m_Characters;
  TextOrder m_Order;
  std::vector<Piece> m_Pieces;
  std::vector<Line> m_Lines;
  Vector2 m_Size, m_Start;  // where the last line begins
  float m_Scale = 1;
  bool m_IsCut = false;        // within a word
  bool m_IsShortened = false;  // its pieces are not those of the whole text
};

}  // namespace engine
