/*
 * Writes 64-bit integers as digits over a given alphabet and reads them back, with hex and base 36
 * built on top. Both directions work on the unsigned bits, so -1 becomes sixteen F in hex and
 * reads back as -1. The hex reader checks its input, while the general one wraps on overflow.
 */
#include "foundation/math/Convert.h"

#include <charconv>

namespace game {

Text Convert::LongToBaseX(int64_t input, std::string_view alphabet) {
  if (alphabet.size() < 2) throw ArgumentRangeFault("alphabet");
  std::string digits;
  auto rest = uint64_t(input);
  // The lowest digit comes first, hence the reversed copy below. Testing after the step gives 0
  // one digit.
  do digits += alphabet[rest % alphabet.size()];
  while (rest /= alphabet.size());
  return std::string(digits.rbegin(), digits.rend());
}

int64_t Convert::BaseXToLong(const Text& input, std::string_view alphabet) {
  uint64_t value = 0;
  for (char c : input.Str()) value = value * alphabet.size() + alphabet.find(c);  // npos is -1
  return int64_t(value);
}

namespace SharedUtility {

Text Convert::LongToHex(int64_t input) { return game::Convert::LongToBaseX(input, ALPHABET.substr(0, 16)); }

int64_t Convert::HexToLong(const Text& hex) {
  if (hex.IsAbsent()) return 0;
  uint64_t value = 0;
  const char* end = hex.c_str() + hex.Size();
  auto [read, problem] = std::from_chars(hex.c_str(), end, value, 16);
  if (hex.IsEmpty() || read != end) throw FormatFault("Not a hexadecimal number.");
  // Too large a value still leaves read at the end, so the length decides. Leading zeros count
  // too.
  if (hex.Size() > 16) throw OverflowFault("A hexadecimal number of over 64 bits.");
  return int64_t(value);
}

Text Convert::LongToBase36(int64_t input) { return game::Convert::LongToBaseX(input, ALPHABET); }
int64_t Convert::Base36ToLong(const Text& input) { return game::Convert::BaseXToLong(input.ToUpper(), ALPHABET); }
Text Convert::HexToBase36(const Text& input) { return LongToBase36(HexToLong(input)); }
Text Convert::Base36ToHex(const Text& input) { return LongToHex(Base36ToLong(input)); }

}  // namespace SharedUtility
}  // namespace game
