/*
 * Turns numbers into readable text and fills numbered placeholders in patterns. Both work without
 * the locale, so the output is the same everywhere.
 */
#include "engine/base/Format.h"

#include <charconv>

namespace engine {
namespace {

template <class Number>
Text Shortest(Number number) {
  char text[512];  // all digits of the largest double
  // 1500000 stays in plain digits, while 1e20 lies outside the range and becomes "1e+20".
  bool plain = number == 0 || (std::abs(number) >= Number(1e-5) && std::abs(number) < Number(1e15));
  auto end = plain ? std::to_chars(text, text + sizeof(text), number, std::chars_format::fixed).ptr
                   : std::to_chars(text, text + sizeof(text), number).ptr;
  return std::string(text, end);
}

}  // namespace

Text NumberText(double number) { return Shortest(number); }
Text NumberText(float number) { return Shortest(number); }

Text FormatTexts(std::string_view pattern, std::span<const Text> arguments) {
  std::string out;
  for (size_t i = 0; i < pattern.size(); ++i) {
    size_t index = 0;
    if (pattern[i] == '{') {
      auto [end, error] = std::from_chars(pattern.data() + i + 1, pattern.data() + pattern.size(), index);
      if (error == std::errc() && end != pattern.data() + pattern.size() && *end == '}' && index < arguments.size()) {
        out += arguments[index].View();
        // The index lands on the closing brace and the loop steps past it. With two arguments
        // "{2}" fails the test above, so its characters are copied one by one.
        i = size_t(end - pattern.data());
        continue;
      }
    }
    out += pattern[i];
  }
  return out;
}

}  // namespace engine
