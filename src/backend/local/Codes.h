#pragma once

#include <random>

#include "engine/base/FunctionRef.h"
#include "foundation/math/RandomGenerator.h"

namespace game::tessel {

inline constexpr int kCodeLength = 6;  // of what players tell each other: a friend's, a team's, a room's

// For people to type: the screens turn it into capitals, and nobody tells 0 from O or 1 from I.
inline Text FreeCode(int length, FunctionRef<bool(const Text& code)> isTaken) {
  for (;;)
    if (Text code = RandomGenerator::RandomString(length, "23456789ABCDEFGHJKLMNPQRSTUVWXYZ"); !isTaken(code))
      return code;
}

// Not of the world's numbers, which anyone can foretell.
inline Text SecretKey() {
  std::random_device random;
  Text key;
  while (key.Size() < 32) key += std::string(1, "0123456789abcdef"[random() % 16]);
  return key;
}

}  // namespace game::tessel
