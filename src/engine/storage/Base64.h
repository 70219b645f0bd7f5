#pragma once

#include <optional>
#include <span>

#include "engine/base/List.h"
#include "engine/base/Text.h"

namespace engine {

// The standard alphabet, padded with "=", on one line.
class Base64 {
 public:
  static Text Encode(std::span<const uint8_t> bytes);
  static std::optional<Bytes> Decode(std::string_view text);  // none for anything else
};

}  // namespace engine
