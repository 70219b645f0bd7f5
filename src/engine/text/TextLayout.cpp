/*
 * Turns a text and its style into placed pieces. Lay drives the steps: Shape reads markup and
 * direction and has HarfBuzz make glyphs run by run, Break cuts the pieces into lines, and Place
 * gives them positions. Pieces are kept in reading order; PlaceLine walks them in the order seen.
 * A text that doesn't fit is broken again at smaller scales, which needs no new shaping, and
 * Shorten then shapes shorter beginnings with dots. Pieces refer to letters by index, so m_Markup,
 * m_Characters and m_Order must come from the same Shape.
 */
#include "engine/text/TextLayout.h"

#include <hb.h>

#include "engine/base/Letters.h"

namespace engine {
namespace {

constexpr float kSpriteSize = 1.1f;  // parts of the font's size
constexpr float kBoldSpacing = 0.03f;
constexpr int kCenter = 2, kRight = 4, kBottom = 1024, kMidline = 4096;

hb_unicode_funcs_t* Unicode() { return hb_unicode_funcs_get_default(); }

bool IsScriptless(hb_script_t script) {
  return script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
}

bool IsSpace(uint32_t character) {
  return character == ' ' || character == '\t' || character == 0x3000 || character == TextMarkup::kBreak;
}

bool IsAnyOf(uint32_t character, std::initializer_list<hb_unicode_general_category_t> kinds) {
  return std::ranges::count(kinds, hb_unicode_general_category(Unicode(), character)) > 0;
}

// Where a line may end: after spaces and hyphens, and between characters that are words by themselves. Signs stay with
// what they close or open.
bool MayBreakBetween(uint32_t character, uint32_t next) {
  if (IsSpace(character)) return true;
  if (IsAnyOf(next, {HB_UNICODE_GENERAL_CATEGORY_CLOSE_PUNCTUATION, HB_UNICODE_GENERAL_CATEGORY_FINAL_PUNCTUATION,
                     HB_UNICODE_GENERAL_CATEGORY_OTHER_PUNCTUATION, HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER}))
    return false;
  // A minus stays with its number: "-5" holds together, while "well-known" may part after the
  // hyphen.
  if (character == '-') return !IsAnyOf(next, {HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER});
  const bool isWord = (character >= 0x2E80 && character < 0xA000) || (character >= 0xFF00 && character < 0xFFEF);
  return isWord && !IsAnyOf(character, {HB_UNICODE_GENERAL_CATEGORY_OPEN_PUNCTUATION,
                                        HB_UNICODE_GENERAL_CATEGORY_INITIAL_PUNCTUATION});
}

// Marks can be piled up through the rows above and below. Those that belong to a writing stay within its font's line,
// or nearly so, however many a letter has.
bool IsPiledUp(const FontFace& face, const hb_glyph_info_t& shape, const hb_glyph_position_t& position) {
  constexpr float kBeyond = 0.28f;  // parts of the font's size
  hb_font_extents_t line;
  hb_glyph_extents_t ink;
  if (position.y_offset == 0 || !hb_font_get_h_extents(face.Shaper(), &line) ||
      !hb_font_get_glyph_extents(face.Shaper(), shape.codepoint, &ink))
    return false;
  // Ink heights are negative, as y is up, so bottom lies below top. With an ascender of 0.9, a
  // raised mark that reaches 1.2 is 0.3 beyond the line and goes; one that reaches 1.1 stays.
  int top = position.y_offset + ink.y_bearing, bottom = top + ink.height;
  return float(std::max(top - line.ascender, line.descender - bottom)) * face.Unit() > kBeyond;
}

}  // namespace

const TextLook& TextLayout::LookOf(const Piece& piece) const {
  return m_Markup.LookOf(m_Markup.Letters()[size_t(piece.letter)]);
}

void TextLayout::Lay(const Text& text, const TextStyle& style) {
  bool isSame = text == m_Text;
  if (isSame && style == m_Style) return;
  // A new box or alignment needs just new lines and places. After Shorten the pieces hold a cut
  // text and can't be used again.
  isSame = isSame && !m_IsShortened && style.font == m_Style.font && style.size == m_Style.size &&
           style.isRightToLeft == m_Style.isRightToLeft && style.hasMarkup == m_Style.hasMarkup;
  m_Style = style;
  m_Text = text.Str();
  if (!isSame) Shape(m_Text);
  m_Scale = 1;
  Break();
  while (style.smallest > 0 && style.size * m_Scale > style.smallest && !Fits()) {
    // From 36 with a smallest of 20 it tries 33.8, 31.8 and so on; the last step lands on 20
    // rather than below it.
    m_Scale = std::max(m_Scale * 0.94f, style.smallest / style.size);
    Break();
  }
  m_IsShortened = style.endsWithDots && !Fits();
  if (m_IsShortened) Shorten();
  Place();
}

bool TextLayout::Fits() const {
  return !m_IsCut && m_Size.x <= m_Style.box.x + 0.5f && m_Size.y <= m_Style.box.y + 0.5f;
}

// Looks for the longest beginning that fits. A text that code has turned round begins at its last letter.
void TextLayout::Shorten() {
  // At these bytes the text can be cut without splitting a character or a tag. They are copied
  // because keep reads the markup anew.
  std::vector<int> starts;
  for (const TextLetter& letter : m_Markup.Letters()) starts.push_back(letter.byte);
  starts.push_back(int(m_Text.size()));
  bool isTurned = m_Style.isRightToLeft && !m_Order.IsMixed() && !HasRightToLeftLetters(m_Text);
  // few counts as fitting and many, the whole text, as too long, both without a trial; the gap
  // halves until they are neighbours. If no trial fits, few stays 0 and the dots stand alone.
  int few = 0, many = int(starts.size()) - 1;
  auto keep = [&](int count) {
    // Of ten letters, a count of 3 cuts at starts[3], or in a turned text at starts[7], which
    // keeps the last three.
    auto cut = size_t(starts[size_t(isTurned ? int(starts.size()) - 1 - count : count)]);
    Shape(isTurned ? "…" + m_Text.substr(cut) : m_Text.substr(0, cut) + "…");
    Break();
  };
  while (many - few > 1) {
    int middle = (few + many) / 2;
    keep(middle);
    (Fits() ? few : many) = middle;
  }
  // The last trial may have been one that didn't fit.
  keep(few);
}

// ---- Letters become shapes, in the order in which they are read

void TextLayout::Shape(std::string_view text) {
  Ref<Font> font = m_Style.font ? m_Style.font : Font::Usual();
  m_Markup.Read(text, m_Style.size, m_Style.hasMarkup, font.Get());
  m_Pieces.clear();
  const auto& letters = m_Markup.Letters();
  int count = int(letters.size());
  m_Characters.clear();
  for (const TextLetter& letter : letters) m_Characters.push_back(letter.character);
  m_Order.Read(m_Characters, m_Style.isRightToLeft);
  MirrorWhatWasTurned();
  if (!font) return;

  hb_buffer_t* buffer = hb_buffer_create();
  hb_script_t script = HB_SCRIPT_COMMON;
  const FontFace* face = nullptr;
  int first = 0;
  // Shapes what was gathered since first with the face it was gathered for, so it has to run
  // before face changes.
  auto end = [&](int at) {
    if (face && at > first) ShapeRun(first, at, *face, buffer);
    first = at;
    script = HB_SCRIPT_COMMON;
  };
  for (int i = 0; i < count; ++i) {
    const TextLetter& letter = letters[size_t(i)];
    if (TextOrder::IsSign(letter.character)) {
      end(i);
      first = i + 1;
      continue;
    }
    if (letter.character == TextMarkup::kBreak || letter.character == TextMarkup::kSprite) {
      end(i);
      const TextLook& look = m_Markup.LookOf(letter);
      // A break has no sprite and so no width. A sprite of 64 by 32 at size 40 becomes 88 wide: 40
      // * 1.1 * 2.
      Vector2 area = look.sprite ? look.sprite->Area() : Vector2();
      // They stand around the middle of the capitals.
      m_Pieces.push_back({nullptr, 0, i, look.size * kSpriteSize * area.x / std::max(area.y, 1.0f),
                          Vector2(0, (font->capHeight - kSpriteSize) / 2 * look.size)});
      first = i + 1;
      continue;
    }
    hb_script_t own = hb_unicode_script(Unicode(), letter.character);
    // A mark stays with the face of what precedes it if that has it: in a run of its own the
    // shaper couldn't attach it to its letter.
    bool isMark = own == HB_SCRIPT_INHERITED && face && face->Has(letter.character);
    const FontFace* wanted = isMark ? face : font->FaceFor(letter.character);
    bool isNew =
        i > first && (letter.look != letters[size_t(i) - 1].look || m_Order.LevelOf(i) != m_Order.LevelOf(i - 1));
    // Spaces, commas and digits have no script of their own and join the run they follow; a change
    // from Latin to Arabic ends it.
    if (isNew || wanted != face || (!IsScriptless(own) && !IsScriptless(script) && own != script)) end(i);
    face = wanted;
    if (!IsScriptless(own)) script = own;
  }
  end(count);
  hb_buffer_destroy(buffer);
}

// What code has turned round for a label that runs from the right holds no letters that do: there the shaper's mirrors
// are turned back.
void TextLayout::MirrorWhatWasTurned() {
  if (!m_Style.isRightToLeft) return;
  std::vector<int> own;
  // Level 1 is the label's own direction; deeper levels are left as they are. A "(" becomes ")"
  // here, and the shaper, running from the right, makes it "(" again.
  for (int i = 0; i < int(m_Characters.size()); ++i)
    if (m_Order.LevelOf(i) == 1) own.push_back(i);
  if (std::any_of(own.begin(), own.end(), [&](int i) { return RunsFromRight(m_Characters[size_t(i)]); })) return;
  for (int i : own) m_Characters[size_t(i)] = hb_unicode_mirroring(Unicode(), m_Characters[size_t(i)]);
}

void TextLayout::ShapeRun(int first, int end, const FontFace& face, hb_buffer_t* buffer) {
  hb_buffer_clear_contents(buffer);
  // The whole text goes along as context, so that letters can join across the ends of a run.
  // Clusters count from the text's start, which makes them indices of letters.
  hb_buffer_add_codepoints(buffer, m_Characters.data(), int(m_Characters.size()), uint32_t(first), end - first);
  hb_buffer_set_language(buffer, hb_language_from_string("en", -1));  // else the program's, at the first letter
  hb_buffer_guess_segment_properties(buffer);
  hb_buffer_set_flags(buffer, HB_BUFFER_FLAG_DO_NOT_INSERT_DOTTED_CIRCLE);  // names use marks as ornaments
  bool isBack = m_Order.IsBack(first);
  // Set after the guess, which goes by the script: digits in a label from the right have to run
  // back too.
  hb_buffer_set_direction(buffer, isBack ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_shape(face.Shaper(), buffer, nullptr, 0);
  uint32_t count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  float spacing = m_Style.font ? m_Style.font->spacing : 0;
  for (uint32_t i = 0; i < count; ++i) {
    // HarfBuzz gives a run from the right in the order seen, left to right. Read from its end,
    // three glyphs come as 2, 1, 0, in reading order.
    uint32_t at = isBack ? count - 1 - i : i;
    if (IsPiledUp(face, infos[at], positions[at])) continue;
    int letter = int(infos[at].cluster);
    const TextLook& look = m_Markup.LookOf(m_Markup.Letters()[size_t(letter)]);
    float unit = face.Unit() * look.size;
    const hb_glyph_position_t& position = positions[at];
    float advance = float(position.x_advance) * unit;
    if (advance > 0) advance += (spacing + (look.isBold ? kBoldSpacing : 0)) * look.size;
    m_Pieces.push_back({&face, infos[at].codepoint, letter, advance,
                        Vector2(float(position.x_offset), float(position.y_offset)) * unit});
  }
}

// ---- Lines

void TextLayout::Break() {
  m_Lines.clear();
  m_Size = {};
  m_IsCut = false;
  // canBreak is the piece that would begin the next line, or -1 while there is no good place to
  // end this one.
  int first = 0, canBreak = -1, count = int(m_Pieces.size());
  float width = 0;
  auto characterOf = [this](int piece) { return m_Characters[size_t(m_Pieces[size_t(piece)].letter)]; };
  for (int i = 0; i < count; ++i) {
    const uint32_t character = characterOf(i);
    if (character == TextMarkup::kBreak) {
      EndLine(first, i + 1);
      first = i + 1, width = 0, canBreak = -1;
      continue;
    }
    width += m_Pieces[size_t(i)].advance * m_Scale;
    // A line keeps at least one piece however narrow the box is, or the loop would not get on.
    // Spaces may pass the edge, as EndLine doesn't count them there.
    if (m_Style.wraps && m_Style.box.x > 0 && width > m_Style.box.x + 0.5f && i > first && !IsSpace(character)) {
      // A cut within a word makes Fits fail, so Lay tries smaller sizes first if the style lets
      // it.
      m_IsCut |= canBreak < 0;
      int at = canBreak < 0 ? i : canBreak;
      EndLine(first, at);
      // Goes back to measure the carried word again: if the w of "one two", piece 5, is too far
      // right, the line ends at 4 and the loop resumes with the t.
      i = at - 1;
      first = at, width = 0, canBreak = -1;
      continue;
    }
    if (i + 1 < count && MayBreakBetween(character, characterOf(i + 1))) canBreak = i + 1;
  }
  EndLine(first, count);
}

void TextLayout::EndLine(int first, int end) {
  Ref<Font> font = m_Style.font ? m_Style.font : Font::Usual();
  Line line{first, end, 0, 0};
  float spaces = 0;  // at its end they take no room
  for (int i = first; i < end; ++i) {
    const Piece& piece = m_Pieces[size_t(i)];
    spaces += piece.advance * m_Scale;
    if (!IsSpace(m_Characters[size_t(piece.letter)])) line.width += std::exchange(spaces, 0);
    line.height = std::max(line.height, LookOf(piece).size * m_Scale);
  }
  if (first == end) line.height = m_Style.size * m_Scale;
  line.height *= font ? font->lineHeight : 1;
  m_Size = {std::max(m_Size.x, line.width), m_Size.y + line.height};
  m_Lines.push_back(line);
}

float TextLayout::LeftOf(float width, int side) const {
  float rest = m_Style.box.x - width;
  return side & kRight ? rest : side & kCenter ? rest / 2 : 0;
}

void TextLayout::Place() {
  Ref<Font> font = m_Style.font ? m_Style.font : Font::Usual();
  float cap = font ? font->capHeight : 0, rest = m_Style.box.y - m_Size.y;
  int align = int(m_Style.align);
  // y is up, so lines go down from 0: a text 40 high in a box of 100 starts at -30 for the midline
  // and at -60 for the bottom.
  float top = align & kMidline ? -rest / 2 : align & kBottom ? -rest : 0;
  for (const Line& line : m_Lines) {
    float lineHeight = font ? font->lineHeight : 1, capitals = line.height / lineHeight * cap;
    // At size 36, with a lineHeight of 1.15 and a capHeight of 0.714, the line is 41.4 high and
    // its capitals 25.7: the base line lies 33.6 below top.
    float base = top - (line.height + capitals) / 2;
    top -= line.height;
    int own = line.first < line.end ? LookOf(m_Pieces[size_t(line.first)]).align : 0;
    float left = LeftOf(line.width, own ? own : align);
    // Spaces at its end stand beyond its edge.
    float all = 0;
    for (int i = line.first; i < line.end; ++i) all += m_Pieces[size_t(i)].advance * m_Scale;
    if (m_Style.isRightToLeft) left -= all - line.width;
    m_Start = {left, base};
    PlaceLine(line, m_Start);
  }
}

void TextLayout::PlaceLine(const Line& line, Vector2 pen) {
  auto place = [&](Piece& piece) {
    piece.place = pen + piece.offset * m_Scale;
    pen.x += piece.advance * m_Scale;
  };
  auto pieces = Pieces().subspan(size_t(line.first), size_t(line.end - line.first));
  if (m_Order.IsMixed()) {
    std::vector<int> letters;
    for (const Piece& piece : pieces) letters.push_back(piece.letter);
    for (int i : m_Order.Seen(letters)) place(pieces[size_t(i)]);
  } else if (m_Style.isRightToLeft) {
    std::for_each(pieces.rbegin(), pieces.rend(), place);
  } else {
    std::for_each(pieces.begin(), pieces.end(), place);
  }
}

Vector2 TextLayout::PlaceOf(int byte) const {
  if (m_Pieces.empty()) return m_Start;
  auto edge = [this](const Piece& piece, bool isRight) {
    return piece.place - piece.offset * m_Scale + Vector2(isRight ? piece.advance * m_Scale : 0, 0);
  };
  // Reading order makes the first match the nearest. A byte inside a ligature finds the piece
  // after it. The pen before a letter that runs back is at its right edge.
  for (const Piece& piece : m_Pieces)
    if (ByteOf(piece) >= byte) return edge(piece, m_Order.IsBack(piece.letter));
  const Piece& last = m_Pieces.back();
  return edge(last, !m_Order.IsBack(last.letter));
}

}  // namespace engine
