#include "foundation/fastio/Characters.h"

#include "engine/base/Fault.h"
#include "engine/base/Text.h"

namespace game {

std::string EncodeCharacter(char32_t ch) {
  if ((ch >= 0xD800 && ch < 0xE000) || ch > 0x10FFFF)
    throw engine::ArgumentRangeFault("ch", "SurrogatesNotAllowedAsSingleChar");
  if (ch < 0x10000) return engine::ToUtf8(std::u16string(1, char16_t(ch)));
  return engine::ToUtf8(std::u16string{char16_t(0xD7C0 + (ch >> 10)), char16_t(0xDC00 + (ch & 0x3FF))});
}

char32_t DecodeCharacter(std::string_view utf8) {
  std::u16string units = engine::ToUtf16(utf8);
  char32_t ch = units[0];
  if (ch >= 0xD800 && ch < 0xE000) ch = 0x10000 + ((ch - 0xD800) << 10) + (units[1] - 0xDC00);
  if (EncodeCharacter(ch) != utf8) throw engine::FormatFault("These bytes are no character.");
  return ch;
}

}  // namespace game
