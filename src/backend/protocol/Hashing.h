#pragma once

#include "engine/base/Type.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

struct Hashing {
  // So many characters of the alphabet. Each round hashes the one before, joined with the secret again.
  static Text Hash(const Text& input, const Text& secret, const Text& alphabet, int length, int iterations);

  // As log-ins are signed: the backend makes the same hash.
  static Text Sign(const Text& input, const Text& secret, const Text& alphabet) {
    return Hash(input, secret, alphabet, 16, 8);
  }

  // By all that the value holds, for comparisons within one run. Starts from `hashCode`.
  template <class T>
  static int32_t GetRecursiveHashCode(const T& element, int32_t hashCode) {
    return int32_t(GetRecursiveHashCode(TypeOf<T>(), &element, uint32_t(hashCode)));
  }

 private:
  static uint32_t GetRecursiveHashCode(const Type& type, const void* element, uint32_t hashCode);
};

}  // namespace game::tessel
