#pragma once

#include <cmath>

#include "engine/world/Clock.h"

namespace game {

// "Every 20th frame" at any frame rate, as often as that is at 60. What is due every 20th is due every 2nd, too.
inline bool EveryFrames(int frames) {
  auto beat = [frames](double seconds) { return std::llround(seconds * 1e6) * 60 / 1'000'000 / frames; };
  double now = engine::Clock::Real();
  return beat(now) != beat(now - engine::Clock::RealDelta());
}

}  // namespace game
