#include "ui/localization/LocalizationOrder.h"

#include <utf8proc.h>

#include "engine/text/TextMarkup.h"
#include "ui/localization/Localization.h"

namespace game {
namespace {

enum class Kind { Turned, Between, Fixed };  // what lies between two turned ones is turned with them

struct Piece {  // a tag, or a character with the marks that belong to it
  std::string_view text;
  Kind kind;
};

size_t TagLength(std::string_view text) {  // 0 for other texts
  if (text.size() < 3 || text[0] != '<' || !(std::isalpha(uint8_t(text[1])) || text[1] == '/')) return 0;
  size_t end = text.find_first_of("<>", 1);
  return end != std::string_view::npos && text[end] == '>' ? end + 1 : 0;
}

Kind KindOf(utf8proc_int32_t character, bool isMixed) {
  if (character == '\n') return Kind::Fixed;
  const utf8proc_property_t& property = *utf8proc_get_property(character);
  if (!isMixed) return property.bidi_class == UTF8PROC_BIDI_CLASS_WS ? Kind::Between : Kind::Turned;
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

std::vector<Piece> Split(std::string_view text) {
  std::vector<Piece> pieces;
  bool isMixed = HasRightToLeftLetters(text);
  utf8proc_int32_t last = 0, state = 0;
  for (size_t at = 0; at < text.size();) {
    if (size_t length = TagLength(text.substr(at))) {
      pieces.push_back({text.substr(at, length), Kind::Fixed});
      at += length;
      last = 0;
      continue;
    }
    utf8proc_int32_t character;
    auto from = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + at;
    auto length = size_t(std::max(int(utf8proc_iterate(from, utf8proc_ssize_t(text.size() - at), &character)), 1));
    if (last && !utf8proc_grapheme_break_stateful(last, character, &state))
      pieces.back().text = {pieces.back().text.data(), pieces.back().text.size() + length};
    else
      pieces.push_back({text.substr(at, length), KindOf(character, isMixed)});
    last = character;
    at += length;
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
  for (auto from = pieces.begin(); (from = std::find_if(from, pieces.end(), isTurned)) != pieces.end();) {
    auto end = std::find_if(from, pieces.end(), isFixed);
    while (!isTurned(end[-1])) --end;
    std::reverse(from, end);
    from = end;
  }
  std::string out;
  for (const Piece& piece : pieces) out += piece.text;
  return out;
}

}  // namespace game
