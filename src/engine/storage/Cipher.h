#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "engine/base/List.h"

namespace engine {

// AES-128-CBC with PKCS#7 padding, on any thread. Key and vector are 16 bytes each; none on any failure.
class Cipher {
 public:
  static std::optional<Bytes> Encrypt(std::span<const uint8_t> plain, std::string_view key, std::string_view vector);
  static std::optional<Bytes> Decrypt(std::span<const uint8_t> secret, std::string_view key, std::string_view vector);
};

}  // namespace engine
