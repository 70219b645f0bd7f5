/*
 * Hashes the data with OpenSSL's SHA-1 and writes the 20 bytes of the digest as text.
 */
#include "engine/storage/Sha1.h"

#include <openssl/evp.h>

namespace engine {

Text Sha1(std::string_view data) {
  uint8_t digest[20];
  EVP_Digest(data.data(), data.size(), digest, nullptr, EVP_sha1(), nullptr);
  std::string text;
  // The high four bits come first: 175 becomes "AF".
  for (uint8_t byte : digest) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    (text += kDigits[byte >> 4]) += kDigits[byte & 15];
  }
  return text;
}

}  // namespace engine
