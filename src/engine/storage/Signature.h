#pragma once

#include <span>
#include <string_view>

#include "engine/base/List.h"

namespace engine {

// Ed25519. A key is any 32 characters that nobody can guess: who has it can sign, and whoever has its public half can
// tell that it was he.
class Signature {
 public:
  static constexpr int kKeyLength = 32;

  static Bytes PublicHalf(std::string_view key);
  static Bytes Make(std::string_view key, std::span<const uint8_t> message);
  static bool IsGood(const Bytes& signature, const Bytes& publicHalf, std::span<const uint8_t> message);
};

}  // namespace engine
