#include "engine/base/Console.h"

#include "engine/base/Text.h"

namespace engine {

std::string Console::Readable(std::string_view text) {
  constexpr char kLead = '\xC2';  // of those from 80 to 9F, whose second byte has the same number
  std::string readable;
  for (char c : ValidUtf8(text)) {
    const auto code = uint8_t(c);
    const bool isLong = readable.ends_with(kLead) && code < 0xA0;
    if (isLong) readable.pop_back();
    readable += isLong || (code < ' ' && c != '\t' && c != '\n') || code == 0x7F ? '?' : c;
  }
  return readable;
}

void Console::Print(std::FILE* stream, std::string_view text) {
  std::string line;
  for (char c : Readable(text)) {
    if (c != '\n' && line.ends_with('\n')) line += "    ";
    line += c;
  }
  line += '\n';
  std::fwrite(line.data(), 1, line.size(), stream);
}

}  // namespace engine
