#pragma once

#include <string>
#include <string_view>

namespace game {

// One character as UTF-8 and back. Whatever is no character throws.
std::string EncodeCharacter(char32_t ch);
char32_t DecodeCharacter(std::string_view utf8);

}  // namespace game
