/*
 * Replaces control characters in a text and prints it with its further lines indented. The test
 * runs on UTF-16 units, since single UTF-8 bytes would not show which character they belong to.
 */
#include "engine/base/Console.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace engine {
namespace {

// The last ones turn what follows, and 12.34.56.78 reads as somebody else's address.
bool IsObeyed(char16_t c) {
  return (c < ' ' && c != '\t' && c != '\n') || (c >= 0x7F && c < 0xA0) || (c >= 0x2028 && c <= 0x202E) ||
         (c >= 0x2066 && c <= 0x2069);
}

}  // namespace

std::string Console::Readable(std::string_view text) {
  std::u16string readable = ToUtf16(text);
  std::ranges::replace_if(readable, &IsObeyed, u'?');
  return ToUtf8(readable);
}

void Console::Print(std::FILE* stream, std::string_view text) {
  std::string line;
  for (char c : Readable(text)) {
    // Indents only once something follows the break: "a\nb" gets four spaces before b, "a\n" none.
    if (c != '\n' && line.ends_with('\n')) line += "    ";
    line += c;
  }
  line += '\n';
  std::fwrite(line.data(), 1, line.size(), stream);
}

}  // namespace engine
