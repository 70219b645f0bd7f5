/*
 * Converts bytes to Base64 and back through OpenSSL. Decode checks the whole text itself first,
 * because the library accepts more than it should here.
 */
#include "engine/storage/Base64.h"

#include <openssl/evp.h>

namespace engine {

Text Base64::Encode(std::span<const uint8_t> bytes) {
  // Four digits for every three bytes begun: 4 bytes give (4 + 2) / 3 * 4 = 8.
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()));
  return text;
}

std::optional<Bytes> Base64::Decode(std::string_view text) {
  // The library takes blanks around the text and "=" anywhere in it.
  constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  size_t digits = std::min(text.find_first_not_of(kDigits), text.size());
  size_t padding = text.size() - digits;
  if (text.size() % 4 != 0 || padding > 2 || text.substr(digits) != std::string_view("==", padding)) return {};
  Bytes bytes;
  bytes.Resize(int(text.size() / 4 * 3));
  EVP_DecodeBlock(bytes.begin(), reinterpret_cast<const uint8_t*>(text.data()), int(text.size()));
  // The library decodes "=" as zero bits: "TQ==" gives 3 bytes, of which 2 go.
  bytes.Resize(bytes.Count() - int(padding));
  return bytes;
}

}  // namespace engine
