/*
 * Makes two unrelated kinds of hash. Hash turns text and a secret into characters of a given
 * alphabet and must agree with the backend to the last digit; GetRecursiveHashCode walks a
 * described value for comparisons within one run. Changing a constant or the order of steps in the
 * first breaks log-ins.
 */
#include "backend/protocol/Hashing.h"

#include "engine/base/Json.h"

namespace game::tessel {
namespace {

// The backend computes with the same numbers.
constexpr int64_t kMultiplier = 1'000'003, kModulus = 2'147'483'647;
constexpr char16_t kStart = 5'381;

// Picks one character. With start 5381, text "A" (65) and an alphabet of 10, the sum is
// 5381016208, the remainder 1086048914, and the result alphabet[4].
char16_t GetHashChar(const std::u16string& text, char16_t start, const std::u16string& alphabet) {
  int64_t hash = start;
  // The remainder stays below 2^31, so the product stays near 2.1e15 at most: it cannot overflow
  // int64_t or turn negative.
  for (char16_t unit : text) hash = (hash * kMultiplier + unit) % kModulus;
  return alphabet[size_t(hash) % alphabet.size()];
}

std::u16string GetHashString(std::u16string text, const std::u16string& alphabet, int length) {
  std::u16string result;
  char16_t previous = kStart;
  while (std::ssize(result) < length) {
    // Moves the first unit to the end before each character: "abc" is hashed as "bca", then "cab",
    // then "abc". Empty text is skipped because begin() + 1 would pass its end.
    if (!text.empty()) std::ranges::rotate(text, text.begin() + 1);
    // Each character is the start value of the next, so a change early on carries through the
    // rest.
    result += previous = GetHashChar(text, previous, alphabet);
  }
  return result;
}

}  // namespace

Text Hashing::Hash(const Text& input, const Text& secret, const Text& alphabet, int length, int iterations) {
  // Checked up front, as GetHashChar divides by the alphabet's size.
  if (alphabet.IsEmpty()) ThrowIndexFault(0, 0);
  std::u16string text = ToUtf16(input);
  // The first round takes the input, later ones the previous round's result of `length` units.
  // With no iterations the input comes back unchanged.
  for (; iterations > 0; --iterations) text = GetHashString(text + ToUtf16(secret), ToUtf16(alphabet), length);
  return ToUtf8(text);
}

uint32_t Hashing::GetRecursiveHashCode(const Type& type, const void* element, uint32_t hashCode) {
  constexpr uint32_t kNothing = 0x18ee690d;
  // Unsigned, so it wraps. Multiplying what came before makes the order of values count.
  uint32_t chained = hashCode * 7'302'013;
  // Absent differs from empty: an absent value mixes in kNothing, while an empty list returns
  // hashCode as it was.
  if (type.isAbsent && type.isAbsent(element)) return chained ^ kNothing;
  void* source = const_cast<void*>(element);
  switch (type.kind) {
    case TypeKind::Record:
      for (const Member& member : type.record().members)
        hashCode = GetRecursiveHashCode(*member.type, member.In(element), hashCode);
      return hashCode;
    case TypeKind::Optional:
      return GetRecursiveHashCode(type.element(), type.at(source, 0), hashCode);
    case TypeKind::List:
    case TypeKind::Set:
    case TypeKind::Map:
      // All keys first, then all values; a container without keyAt skips this loop.
      for (int i = 0; type.keyAt && i < type.count(element); ++i)
        hashCode = GetRecursiveHashCode(type.key ? type.key() : type.element(), type.keyAt(element, i), hashCode);
      for (int i = 0; type.at && i < type.count(element); ++i)
        hashCode = GetRecursiveHashCode(type.element(), type.at(source, i), hashCode);
      return hashCode;
    case TypeKind::Text:
      if (static_cast<const Text*>(element)->IsAbsent()) return chained ^ kNothing;
      [[fallthrough]];
    default: {
      std::string text;
      WriteJson(type, element, text);
      // std::hash may differ between libraries and runs, so this number must not be stored or
      // sent.
      return uint32_t(std::hash<std::string>()(text)) ^ chained;
    }
  }
}

}  // namespace game::tessel
