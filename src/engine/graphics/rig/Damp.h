#pragma once

#include <cmath>

namespace engine {

// The part of a gap that is closed in dt, so that after `time` one hundredth of it is left.
inline float Damp(float gap, float time, float dt) {
  if (time < 1e-4f || std::abs(gap) < 1e-4f) return gap;
  if (dt < 1e-4f) return 0;
  return gap * (1 - std::exp(-4.60517f * dt / time));
}

}  // namespace engine
