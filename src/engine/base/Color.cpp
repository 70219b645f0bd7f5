/*
 * Reads a hexadecimal color through 8-bit parts and gives nothing for a wrong length or digit.
 */
#include "engine/base/Color.h"

#include <charconv>

namespace engine {

std::optional<Color> ParseColor(std::string_view text) {
  if (!text.starts_with('#') || (text.size() != 4 && text.size() != 7 && text.size() != 9)) return {};
  int digits = text.size() == 4 ? 1 : 2;
  uint8_t parts[4] = {0, 0, 0, 255};
  for (int i = 0; i * digits < int(text.size()) - 1; ++i) {
    const char* from = text.data() + 1 + i * digits;
    if (std::from_chars(from, from + digits, parts[i], 16).ptr != from + digits) return {};
    // One digit stands for two equal ones: 8 becomes 136, which is 0x88, and F becomes 255.
    if (digits == 1) parts[i] *= 17;
  }
  return Color32(parts[0], parts[1], parts[2], parts[3]);
}

}  // namespace engine
