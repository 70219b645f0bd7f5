#include "backend/protocol/Hashing.h"

namespace game::tessel {
namespace {

// The backend computes with the same numbers.
constexpr int64_t kMultiplier = 1'000'003, kModulus = 2'147'483'647;
constexpr char16_t kStart = 5'381;

char16_t GetHashChar(const std::u16string& text, char16_t start, const std::u16string& alphabet) {
  int64_t hash = start;
  for (char16_t unit : text) hash = (hash * kMultiplier + unit) % kModulus;
  return alphabet[size_t(hash) % alphabet.size()];
}

std::u16string GetHashString(std::u16string text, const std::u16string& alphabet, int length) {
  std::u16string result;
  char16_t previous = kStart;
  while (std::ssize(result) < length) {
    if (!text.empty()) std::ranges::rotate(text, text.begin() + 1);
    result += previous = GetHashChar(text, previous, alphabet);
  }
  return result;
}

}  // namespace

Text Hashing::Hash(const Text& input, const Text& secret, const Text& alphabet, int length, int iterations) {
  if (alphabet.IsEmpty()) ThrowIndexFault(0, 0);
  std::u16string text = ToUtf16(input);
  for (; iterations > 0; --iterations) text = GetHashString(text + ToUtf16(secret), ToUtf16(alphabet), length);
  return ToUtf8(text);
}

}  // namespace game::tessel
