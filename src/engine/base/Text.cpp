/*
 * Decodes, changes and converts UTF-8 text, counting lengths in UTF-16 units where asked. Next
 * reads one character and Append writes one; the loops over characters are built on these two, so
 * broken bytes are treated alike in them. Methods that give back a Text keep an absent one absent,
 * while Split yields a single empty part for it.
 */
#include "engine/base/Text.h"

#include <utf8proc.h>

#include <cstdlib>
#include <cstring>

#include "engine/base/Fault.h"

namespace engine {
namespace {

constexpr utf8proc_int32_t kReplacement = 0xFFFD;

// Takes the character at `at` and moves on; a byte that fits nowhere counts as U+FFFD.
utf8proc_int32_t Next(std::string_view text, size_t& at) {
  // `at` must lie before the end of the text. It moves by at least one byte even on a fault, so
  // the loops that call this come to an end.
  utf8proc_int32_t character;
  auto length = utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + at,
                                 utf8proc_ssize_t(text.size() - at), &character);
  if (length <= 0) {
    ++at;
    return kReplacement;
  }
  at += size_t(length);
  return character;
}

void Append(std::string& out, utf8proc_int32_t character) {
  utf8proc_uint8_t bytes[4];
  auto length = utf8proc_encode_char(character, bytes);
  out.append(reinterpret_cast<char*>(bytes), size_t(length));
}

// Characters above U+FFFF take a surrogate pair in UTF-16.
int UnitsOf(utf8proc_int32_t character) { return character > 0xFFFF ? 2 : 1; }

template <class Change>
Text ChangeEach(const Text& text, Change change) {
  if (text.IsAbsent()) return {};
  std::string changed;
  changed.reserve(text.Str().size());
  // One character becomes exactly one, though its number of bytes may change, so the reserved size
  // is only a guess.
  for (size_t at = 0; at < text.Str().size();) Append(changed, change(Next(text, at)));
  return changed;
}

// Spaces of any width and kind; of what has no width only what may begin a text, as it belongs to the letter before it.
bool IsBlank(utf8proc_int32_t character, bool isFirst) {
  // Unicode files this one under symbols, so the categories below would miss it.
  constexpr utf8proc_int32_t kEmptyBraille = 0x2800;
  const utf8proc_property_t& letter = *utf8proc_get_property(character);
  switch (letter.category) {
    case UTF8PROC_CATEGORY_ZS:
    case UTF8PROC_CATEGORY_ZL:
    case UTF8PROC_CATEGORY_ZP:
    case UTF8PROC_CATEGORY_CC:
      return true;
    default:
      return character == kEmptyBraille || (isFirst && letter.ignorable);
  }
}

// In whole words, the last of which may overlap: most texts from outside pass here.
bool IsAscii(std::string_view text) {
  // A byte outside ASCII has its top bit set, and the bits of all words are gathered before one
  // test at the end. With 13 bytes the words start at 0 and 5; with 16, at 0 and 8. Shorter texts
  // go byte by byte, and an empty one passes.
  uint64_t all = 0, word;
  auto take = [&](size_t at) {
    std::memcpy(&word, text.data() + at, sizeof(word));
    all |= word;
  };
  if (text.size() >= sizeof(word)) {
    for (size_t at = 0; at + sizeof(word) < text.size(); at += sizeof(word)) take(at);
    take(text.size() - sizeof(word));
  } else {
    for (char byte : text) all |= uint8_t(byte);
  }
  return !(all & 0x8080808080808080);
}

}  // namespace

int Text::Units() const {
  int units = 0;
  for (size_t at = 0; at < m_Value.size();) units += UnitsOf(Next(m_Value, at));
  return units;
}

Text Text::Cut(int units) const {
  if (!m_Present) return {};
  size_t end = 0;
  // `end` follows only after a character has fitted, since the break skips the loop's last step.
  // Cutting "a" and a character of two units to 2 units leaves "a". With 0 or less the result is
  // empty.
  for (size_t at = 0; at < m_Value.size(); end = at) {
    units -= UnitsOf(Next(m_Value, at));
    if (units < 0) break;
  }
  return m_Value.substr(0, end);
}

Text Text::FoldCase() const {
  if (!m_Present) return {};
  utf8proc_uint8_t* folded = nullptr;
  // Composing makes a letter with a separate accent equal to the same letter in one piece.
  auto length =
      utf8proc_map(reinterpret_cast<const utf8proc_uint8_t*>(m_Value.data()), utf8proc_ssize_t(m_Value.size()), &folded,
                   utf8proc_option_t(UTF8PROC_CASEFOLD | UTF8PROC_STABLE | UTF8PROC_COMPOSE));
  // Broken UTF-8 makes utf8proc fail, so it is repaired first and folded in a second round.
  if (length < 0) return Text(ValidUtf8(m_Value)).FoldCase();
  std::string result(reinterpret_cast<char*>(folded), size_t(length));
  // utf8proc allocates the result with malloc, and the caller has to free it.
  std::free(folded);
  return result;
}

Text Text::ToLower() const { return ChangeEach(*this, utf8proc_tolower); }
Text Text::ToUpper() const { return ChangeEach(*this, utf8proc_toupper); }

Text Text::Trim() const {
  if (!m_Present) return {};
  size_t from = m_Value.size(), end = from;
  for (size_t at = 0; at < m_Value.size();) {
    const size_t before = at;
    // While `from` is still at the end, no visible character has been found. In "  ab " it becomes
    // 2 and `end` 4. A text of blanks only leaves both at the end, which gives a present, empty
    // text.
    if (IsBlank(Next(m_Value, at), from == m_Value.size())) continue;
    from = std::min(from, before);
    end = at;
  }
  return m_Value.substr(from, end - from);
}

Text Text::Replace(std::string_view what, std::string_view with) const {
  // An empty `what` would be found at the same place forever.
  if (!m_Present || what.empty()) return *this;
  std::string result;
  size_t from = 0;
  // The search goes on behind each match, so inserted text is never searched: "aaa" with "aa"
  // replaced by "b" becomes "ba".
  for (size_t at; (at = m_Value.find(what, from)) != std::string::npos; from = at + what.size())
    result.append(m_Value, from, at - from).append(with);
  // append returns a reference, which would be copied without the move.
  return std::move(result.append(m_Value, from));
}

std::vector<Text> Text::Split(char separator) const {
  std::vector<Text> parts;
  size_t from = 0;
  for (size_t at; (at = m_Value.find(separator, from)) != std::string::npos; from = at + 1)
    parts.push_back(View().substr(from, at - from));
  // The rest after the last separator, so there is at least one part: "a,,b" gives "a", "" and
  // "b", and "a," gives "a" and "".
  parts.push_back(View().substr(from));
  return parts;
}

std::u16string ToUtf16(std::string_view utf8) {
  std::u16string result;
  // Enough for any input, as no character takes more units than it has bytes.
  result.reserve(utf8.size());
  for (size_t at = 0; at < utf8.size();) {
    auto character = Next(utf8, at);
    if (character > 0xFFFF) {
      // Ten bits go into each half: U+1F600 becomes D83D and DE00.
      result += char16_t(0xD800 + ((character - 0x10000) >> 10));
      result += char16_t(0xDC00 + ((character - 0x10000) & 0x3FF));
    } else {
      result += char16_t(character);
    }
  }
  return result;
}

std::string ToUtf8(std::u16string_view utf16) {
  std::string result;
  result.reserve(utf16.size());
  for (size_t i = 0; i < utf16.size(); ++i) {
    utf8proc_int32_t character = utf16[i];
    if (character >= 0xD800 && character < 0xE000) {
      // Only a high half directly followed by a low one makes a pair and uses up both. A lone half
      // is replaced, and the unit after it is read on its own.
      bool pair = character < 0xDC00 && i + 1 < utf16.size() && utf16[i + 1] >= 0xDC00 && utf16[i + 1] < 0xE000;
      character = pair ? 0x10000 + ((character - 0xD800) << 10) + (utf16[++i] - 0xDC00) : kReplacement;
    }
    Append(result, character);
  }
  return result;
}

std::string ValidUtf8(std::string_view bytes) {
  // Skips the decoding, as ASCII is valid as it stands.
  if (IsAscii(bytes)) return std::string(bytes);
  std::string result;
  result.reserve(bytes.size());
  for (size_t at = 0; at < bytes.size();) Append(result, Next(bytes, at));
  return result;
}

}  // namespace engine
