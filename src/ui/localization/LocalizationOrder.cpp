/*
 * Turns numbers and left-to-right words round for labels that lay out their text from the right.
 * Split cuts a text into pieces and gives each a kind; TurnRound then reverses the order of pieces
 * within each run and joins them again. Pieces are never cut, so tags, written texts and letters
 * with marks stay whole. FixOrder does this only if the current font is a right-to-left one.
 */
#include "ui/localization/LocalizationOrder.h"

#include <utf8proc.h>

#include "engine/base/Letters.h"
#include "engine/text/TextMarkup.h"
#include "ui/localization/Localization.h"

namespace game {
namespace {

// Fixed pieces keep their place and end a run.
enum class Kind { Turned, Between, Fixed };  // what lies between two turned ones is turned with them

struct Piece {  // a tag, what somebody wrote, or a letter with its marks
  std::string_view text;
  Kind kind;
};

// The "<" must be followed by a letter or "/", and ">" must come before another "<". "<b>" gives
// 3; "<3" and "a < b" hold no tag and are split into letters.
size_t TagLength(std::string_view text) {  // 0 for other texts
  if (text.size() < 3 || text[0] != '<' || !(std::isalpha(uint8_t(text[1])) || text[1] == '/')) return 0;
  size_t end = text.find_first_of("<>", 1);
  return end != std::string_view::npos && text[end] == '>' ? end + 1 : 0;
}

Kind KindOf(utf8proc_int32_t character, bool isMixed) {
  // Keeps lines apart: each is turned by itself, and their order stays.
  if (character == '\n') return Kind::Fixed;
  const utf8proc_property_t& property = *utf8proc_get_property(character);
  // Without right-to-left letters all but white space is turned, brackets and punctuation
  // included.
  if (!isMixed) return property.bidi_class == UTF8PROC_BIDI_CLASS_WS ? Kind::Between : Kind::Turned;
  // Comes before the classes below, so that brackets in a mixed text stay where they are.
  if (property.bidi_mirrored) return Kind::Fixed;
  switch (property.bidi_class) {
    case UTF8PROC_BIDI_CLASS_R:
    case UTF8PROC_BIDI_CLASS_AL:
      return Kind::Fixed;
    case UTF8PROC_BIDI_CLASS_L:
    case UTF8PROC_BIDI_CLASS_EN:
    case UTF8PROC_BIDI_CLASS_AN:
    case UTF8PROC_BIDI_CLASS_ES:
    case UTF8PROC_BIDI_CLASS_ET:
      return Kind::Turned;
    default:
      return Kind::Between;
  }
}

// The length includes both marks, so they move together with what they enclose. Without an end
// mark it is 0, and the text is split like any other.
size_t WrittenLength(std::string_view text) {  // likewise
  if (!text.starts_with(TextMarkup::kWritten)) return 0;
  size_t end = text.find(TextMarkup::kWrittenEnd);
  return end == std::string_view::npos ? 0 : end + TextMarkup::kWrittenEnd.size();
}

std::vector<Piece> Split(std::string_view text) {
  std::vector<Piece> pieces;
  bool isMixed = false;
  for (size_t at = 0, length; at < text.size(); at += length) {
    Kind kind = Kind::Between;
    if ((length = TagLength(text.substr(at)))) {
      kind = Kind::Fixed;
    } else if ((length = WrittenLength(text.substr(at)))) {
      kind = Kind::Turned;
    } else {
      length = size_t(LetterEnd(text, int(at))) - at;
      // Looks only at the text outside tags and written parts, so a player's Hebrew name doesn't
      // make a text of digits mixed.
      isMixed = isMixed || HasRightToLeftLetters(text.substr(at, length));
    }
    pieces.push_back({text.substr(at, length), kind});
  }
  // A second pass, because a letter's kind depends on isMixed, which is known only when the whole
  // text has been seen.
  for (Piece& piece : pieces) {
    utf8proc_int32_t character;
    utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(piece.text.data()), utf8proc_ssize_t(piece.text.size()),
                     &character);
    // The first character of a piece decides; marks after it follow their letter.
    if (piece.kind == Kind::Between) piece.kind = KindOf(character, isMixed);
  }
  return pieces;
}

}  // namespace

bool LocalizationOrder::IsRightToLeft() {
  const FontPreset* font = Localization::CurrentFont();
  return font && font->isRightToLeftText;
}

Text LocalizationOrder::FixOrder(const Text& text) { return IsRightToLeft() ? TurnRound(text) : text; }

Text LocalizationOrder::TurnRound(const Text& text) {
  if (text.IsEmpty()) return text;
  std::vector<Piece> pieces = Split(text);
  auto isTurned = [](const Piece& piece) { return piece.kind == Kind::Turned; };
  auto isFixed = [](const Piece& piece) { return piece.kind == Kind::Fixed; };
  // A run goes from a turned piece to the last turned one before a fixed piece, so spaces at its
  // edges stay outside. "1,250" becomes "052,1", and in "12<b>34</b>" the tags split it into
  // "21<b>43</b>".
  for (auto from = pieces.begin(); (from = std::find_if(from, pieces.end(), isTurned)) != pieces.end();) {
    auto end = std::find_if(from, pieces.end(), isFixed);
    while (!isTurned(end[-1])) --end;
    std::reverse(from, end);
    // Lies beyond at least one turned piece, so the loop always moves on.
    from = end;
  }
  std::string out;
  for (const Piece& piece : pieces) out += piece.text;
  return out;
}

}  // namespace game
