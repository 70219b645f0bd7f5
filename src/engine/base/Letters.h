#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

// Letters as people see them, each with its accents: an emoji is one, also a flag or a family of four.
int LetterEnd(std::string_view text, int start);  // in bytes; the text's own end for the last one
int LetterStart(std::string_view text, int end);  // of the one before
int SignStart(std::string_view text, int end);    // of what Backspace takes there: a vowel or tone of Thai for itself
bool IsPicture(uint32_t first);                   // an emoji, or a sign that can be one, begins with it

bool RunsFromRight(uint32_t character);  // of Arabic or Hebrew, for instance
bool HasRightToLeftLetters(std::string_view text);
bool BeginsFromRight(std::string_view text);  // by its first letter that runs either way

}  // namespace engine
