/*
 * Derives keys and signatures, both from HMAC-SHA256: RightTo spells the whole hash as text, so it
 * can be a key in its turn, and Sign cuts it down to a Proof.
 */
#include "services/voice/VoiceWire.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace services::voice {
namespace {

std::array<uint8_t, 32> Hmac(std::string_view key, const void* data, size_t size) {
  std::array<uint8_t, 32> result{};
  HMAC(EVP_sha256(), key.data(), int(key.size()), static_cast<const uint8_t*>(data), size, result.data(), nullptr);
  return result;
}

}  // namespace

std::string RightTo(std::string_view key, std::string_view subject) {
  constexpr const char* kDigits = "0123456789abcdef";
  std::string right;
  // The high half comes first: 0x3f gives "3f", and 32 bytes give 64 digits.
  for (uint8_t byte : Hmac(key, subject.data(), subject.size())) (right += kDigits[byte >> 4]) += kDigits[byte & 15];
  return right;
}

Proof Sign(std::string_view key, std::span<const uint8_t> what) {
  Proof proof;
  std::copy_n(Hmac(key, what.data(), what.size()).begin(), proof.size(), proof.begin());
  return proof;
}

}  // namespace services::voice
