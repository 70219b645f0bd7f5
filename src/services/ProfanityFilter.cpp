/*
 * Replaces listed words in a text by stars. Both the list and the text go through Letters, which
 * reduces each character to a small letter without its accents and remembers its bytes, so both
 * sides are compared in the same form. CensorString tries the listed words wherever a word can
 * begin and builds its result from the remembered bytes; a text without a match comes back
 * unchanged.
 */
#include "services/ProfanityFilter.h"

#include <utf8proc.h>

#include "engine/world/Resources.h"

namespace services {
namespace {

struct Letter {
  char32_t plain = 0;  // small, without accents
  bool isWord = false, isDigit = false;
  size_t from = 0, size = 0;  // bytes of the text
};

std::vector<Letter> Letters(std::string_view text) {
  std::vector<Letter> letters;
  for (size_t from = 0; from < text.size();) {
    utf8proc_int32_t code = 0;
    auto bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data() + from);
    // A malformed sequence gives a negative size; taking one byte instead keeps the loop moving
    // and the byte in the text.
    size_t size =
        size_t(std::max<utf8proc_ssize_t>(utf8proc_iterate(bytes, utf8proc_ssize_t(text.size() - from), &code), 1));
    utf8proc_int32_t parts[8] = {code};
    int boundary = 0;
    if (code > 127)
      utf8proc_decompose_char(code, parts, 8, utf8proc_option_t(UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT), &boundary);
    utf8proc_category_t category = utf8proc_category(code);
    bool isDigit = category == UTF8PROC_CATEGORY_ND;
    bool isWord = isDigit || category <= UTF8PROC_CATEGORY_ME;  // letters and accents come first
    // An accented letter decomposes into its base letter followed by the accents, so the first
    // part is the plain one.
    letters.push_back({char32_t(utf8proc_tolower(parts[0])), isWord, isDigit, from, size});
    from += size;
  }
  return letters;
}

bool LooksLike(char32_t seen, char32_t meant) {
  static constexpr std::pair<char32_t, std::u32string_view> kAlike[] = {
      {U'a', U"4@а"}, {U'b', U"8"}, {U'c', U"с("}, {U'e', U"3её"}, {U'g', U"9"}, {U'i', U"1!|lі"}, {U'l', U"1|i"},
      {U'o', U"0о"},  {U'p', U"р"}, {U's', U"5$"}, {U't', U"7+"},  {U'u', U"v"}, {U'x', U"х"},     {U'y', U"у"},
  };
  if (seen == meant) return true;
  for (auto [letter, others] : kAlike)
    if (letter == meant) return others.find(seen) != std::u32string_view::npos;
  return false;
}

}  // namespace

ProfanityFilter::ProfanityFilter() {
  auto file = engine::Resources::Load<engine::TextAsset>("profanity");
  if (!file) return;
  std::u32string word;
  // The added line break ends the last word, which would otherwise be lost in a file without one
  // at its end.
  for (const Letter& letter : Letters(file->text + "\n")) {
    if (letter.isWord) {
      word += letter.plain;
    } else if (!word.empty()) {
      m_Words.push_back(std::exchange(word, {}));
    }
  }
}

Text ProfanityFilter::CensorString(const Text& text) const {
  std::vector<Letter> letters = Letters(text);
  std::vector<bool> isHidden(letters.size());
  bool isAny = false;
  for (size_t from = 0; from < letters.size(); ++from) {
    if (from > 0 && letters[from - 1].isWord) continue;
    for (const std::u32string& word : m_Words) {
      size_t to = from + word.size();
      // The listed word has to end where the text's word ends, so "hell" leaves "hello" alone.
      if (to > letters.size() || (to < letters.size() && letters[to].isWord)) continue;
      if (!std::equal(word.begin(), word.end(), letters.begin() + long(from),
                      [](char32_t meant, const Letter& seen) { return LooksLike(seen.plain, meant); }))
        continue;
      // Look-alikes let "800" match a listed "boo", but digits alone are kept.
      if (std::all_of(letters.begin() + long(from), letters.begin() + long(to),
                      [](const Letter& at) { return at.isDigit; }))
        continue;  // a number
      // Marks letters, not bytes, so a letter of two bytes becomes one star, and words that
      // overlap can both be hidden.
      std::fill(isHidden.begin() + long(from), isHidden.begin() + long(to), true);
      isAny = true;
    }
  }
  if (!isAny) return text;
  std::string censored;
  for (size_t i = 0; i < letters.size(); ++i)
    if (isHidden[i])
      censored += '*';
    else
      censored += text.View().substr(letters[i].from, letters[i].size);
  return censored;
}

}  // namespace services
