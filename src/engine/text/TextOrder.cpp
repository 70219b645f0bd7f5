/*
 * Finds the direction of letters with FriBidi. Read gives each letter a kind and a level,
 * paragraph by paragraph, and Seen later uses both to order the letters of one line. Where a text
 * runs one way throughout, both lists stay empty, which IsMixed reports, and callers go by the
 * text's direction. Seen may be called just when IsMixed is true, as it indexes those lists.
 */
#include "engine/text/TextOrder.h"

#include <fribidi/fribidi.h>

#include <algorithm>
#include <numeric>

#include "engine/base/Letters.h"
#include "engine/text/TextMarkup.h"

namespace engine {
namespace {

// m_Kinds and m_Levels are handed to FriBidi as arrays of its own types, so the sizes have to
// agree.
static_assert(sizeof(FriBidiLevel) == sizeof(int8_t) && sizeof(FriBidiCharType) == sizeof(uint32_t));

}  // namespace

bool TextOrder::IsSign(uint32_t character) {
  return (character >= 0x202A && character <= 0x202E) || (character >= 0x2066 && character <= 0x2069);
}

void TextOrder::Read(std::span<const uint32_t> letters, bool isRightToLeft) {
  m_IsRightToLeft = isRightToLeft;
  m_Kinds.clear();
  m_Levels.clear();
  // From the left, a letter that runs from the right makes a text mixed; from the right, a
  // direction sign does, as other letters are turned anyway.
  if (std::none_of(letters.begin(), letters.end(), isRightToLeft ? IsSign : RunsFromRight)) return;
  m_Kinds.resize(letters.size());
  m_Levels.resize(letters.size());
  for (size_t first = 0, end; first < letters.size(); first = end) {
    end = size_t(std::find(letters.begin() + ptrdiff_t(first), letters.end(), TextMarkup::kBreak) - letters.begin());
    end = std::min(end + 1, letters.size());
    ReadParagraph(letters.subspan(first, end - first), int(first));
  }
}

void TextOrder::ReadParagraph(std::span<const uint32_t> letters, int first) {
  const int count = int(letters.size());
  FriBidiCharType* kinds = m_Kinds.data() + first;
  fribidi_get_bidi_types(letters.data(), count, kinds);
  std::replace(kinds, kinds + count, FRIBIDI_TYPE_BS, FRIBIDI_TYPE_WS);  // names may hold signs that end one
  // Outside of isolates letters count as running from the right, digits too; within them they keep
  // their kinds. In "12", isolate, "ab 3", end, "4", the 1, 2 and 4 are forced and "ab 3" is not.
  for (int i = 0, depth = 0; m_IsRightToLeft && i < count; ++i) {
    if (kinds[i] == FRIBIDI_TYPE_PDI) depth = std::max(depth - 1, 0);
    bool isSign = IsSign(letters[size_t(i)]);
    if (depth == 0 && !isSign) kinds[i] = FRIBIDI_TYPE_RTL;
    if (isSign && FRIBIDI_IS_ISOLATE(kinds[i]) && kinds[i] != FRIBIDI_TYPE_PDI) ++depth;
  }
  std::vector<FriBidiBracketType> brackets(letters.size());
  fribidi_get_bracket_types(letters.data(), count, kinds, brackets.data());
  FriBidiParType base = m_IsRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  FriBidiLevel* levels = m_Levels.data() + first;
  if (!fribidi_get_par_embedding_levels_ex(kinds, brackets.data(), count, &base, levels))
    std::fill(levels, levels + count, FriBidiLevel(m_IsRightToLeft));  // without memory
}

std::vector<int> TextOrder::Seen(std::span<const int> line) const {
  std::vector<int> seen(line.size());
  std::iota(seen.begin(), seen.end(), 0);
  std::vector<FriBidiCharType> kinds;
  // Copies, since FriBidi resets the levels of spaces at the line's end. Letters of levels 0, 0,
  // 1, 1 are seen as 0, 1, 3, 2: places in the line, not in the text.
  std::vector<FriBidiLevel> levels;
  for (int letter : line) {
    kinds.push_back(m_Kinds[size_t(letter)]);
    levels.push_back(m_Levels[size_t(letter)]);
  }
  FriBidiParType base = m_IsRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  if (!line.empty() &&
      !fribidi_reorder_line(0, kinds.data(), int(line.size()), 0, base, levels.data(), nullptr, seen.data()))
    std::iota(seen.begin(), seen.end(), 0);
  return seen;
}

}  // namespace engine
