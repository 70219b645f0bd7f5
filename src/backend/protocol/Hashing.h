#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

struct Hashing {
  // So many characters of the alphabet. Each round hashes the one before, joined with the secret again.
  static Text Hash(const Text& input, const Text& secret, const Text& alphabet, int length, int iterations);

  // As log-ins are signed: the backend makes the same hash.
  static Text Sign(const Text& input, const Text& secret, const Text& alphabet) {
    return Hash(input, secret, alphabet, 16, 8);
  }
};

}  // namespace game::tessel
