#pragma once

#include "foundation/fastio/FixedWidth.h"

namespace game {

struct FloatConversion {
  static constexpr float ToSingle(uint32_t bits) { return std::bit_cast<float>(bits); }
  static constexpr double ToDouble(uint64_t bits) { return std::bit_cast<double>(bits); }
  // From its low and middle word, and from its flags and high word.
  static constexpr Decimal ToDecimal(uint64_t value1, uint64_t value2) {
    return {uint32_t(value1), uint32_t(value1 >> 32), uint32_t(value2 >> 32), uint32_t(value2)};
  }
};

}  // namespace game
