/*
 * Finds where letters begin and end in UTF-8 text and which way they run, with the tables of
 * utf8proc. Take decodes one code point and moves the byte position on; LetterEnd joins code
 * points to one letter, LetterStart repeats that from the beginning, and SignStart may narrow the
 * letter down to its last code point. Nothing is kept between calls.
 */
#include "engine/base/Letters.h"

#include <utf8proc.h>

#include <algorithm>

namespace engine {
namespace {

// Broken UTF-8 gives U+FFFD and still moves on by a byte, so loops over any text come to an end.
utf8proc_int32_t Take(std::string_view text, int& byte) {
  utf8proc_int32_t character;
  auto rest = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + byte;
  auto length = utf8proc_iterate(rest, utf8proc_ssize_t(text.size()) - byte, &character);
  byte += std::max(int(length), 1);
  return length > 0 ? character : 0xFFFD;
}

// An accent that any letter may have, or a part of a Korean syllable: it goes with the whole.
bool BelongsToItsLetter(uint32_t sign) {
  constexpr std::pair<uint32_t, uint32_t> kRanges[] = {{0x300, 0x36F},   {0x1100, 0x11FF}, {0x1AB0, 0x1AFF},
                                                       {0x1DC0, 0x1DFF}, {0x20D0, 0x20FF}, {0x3099, 0x309A},
                                                       {0xD7B0, 0xD7FF}, {0xFE00, 0xFE2F}, {0xE0000, 0xE0FFF}};
  return std::ranges::any_of(kRanges, [&](auto range) { return sign >= range.first && sign <= range.second; });
}

}  // namespace

int LetterEnd(std::string_view text, int start) {
  int end = start, size = int(text.size());
  if (start >= size) return size;
  utf8proc_int32_t last = Take(text, end), state = 0;
  for (int next = end; end < size; end = next) {
    utf8proc_int32_t character = Take(text, next);
    // The state carries over from pair to pair: four regional indicators of 4 bytes each are two
    // flags, so the first letter ends at byte 8 and not at 16.
    if (utf8proc_grapheme_break_stateful(last, character, &state)) break;
    last = character;
  }
  return end;
}

// Walks from the beginning, since a break depends on what stands before it. An `end` within a
// letter gives that letter's start, 0 gives 0.
int LetterStart(std::string_view text, int end) {
  int start = 0;
  for (int next = 0; next < end; next = LetterEnd(text, next)) start = next;
  return start;
}

int SignStart(std::string_view text, int end) {
  const int start = LetterStart(text, end);
  int last = start;
  uint32_t sign = 0;
  for (int next = start; next < end;) {
    last = next;
    sign = uint32_t(Take(text, next));
    if (IsPicture(sign)) return start;
  }
  // Of "e" with U+0301 both go, as the accent is in a range; of a Thai consonant with the tone
  // U+0E48 only the last 3 bytes.
  return BelongsToItsLetter(sign) ? start : last;
}

bool IsPicture(uint32_t first) {
  constexpr uint32_t kFirst = 0x203C;
  // Spares the table for common text. It also means that © (U+00A9) is no picture here.
  if (first < kFirst) return false;
  auto bounds = utf8proc_get_property(utf8proc_int32_t(first))->boundclass;
  return bounds == UTF8PROC_BOUNDCLASS_EXTENDED_PICTOGRAPHIC || bounds == UTF8PROC_BOUNDCLASS_REGIONAL_INDICATOR;
}

bool RunsFromRight(uint32_t character) {
  constexpr uint32_t kFirst = 0x590;
  if (character < kFirst) return false;
  auto direction = utf8proc_get_property(utf8proc_int32_t(character))->bidi_class;
  return direction == UTF8PROC_BIDI_CLASS_R || direction == UTF8PROC_BIDI_CLASS_AL;
}

bool HasRightToLeftLetters(std::string_view text) {
  for (int byte = 0; byte < int(text.size());)
    if (RunsFromRight(uint32_t(Take(text, byte)))) return true;
  return false;
}

// Digits, spaces and punctuation decide nothing and are passed over; without a deciding letter the
// answer is false.
bool BeginsFromRight(std::string_view text) {
  for (int byte = 0; byte < int(text.size());) {
    utf8proc_int32_t character = Take(text, byte);
    if (RunsFromRight(uint32_t(character))) return true;
    if (utf8proc_get_property(character)->bidi_class == UTF8PROC_BIDI_CLASS_L) return false;
  }
  return false;
}

}  // namespace engine
