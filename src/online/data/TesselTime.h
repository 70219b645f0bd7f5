#pragma once

#include "foundation/time/Time.h"

namespace game {

// The backend's clock, as far as it is known here. What the backend lets expire is tested against it.
struct TesselTime {
  static inline PerWorld<int64_t> serverUtcDelta;  // milliseconds

  static int64_t ServerUtc() { return Time::UtcNow() + *serverUtcDelta; }
  static void SetServerUtcTime(int64_t serverUtc) {
    constexpr int64_t kWay = 150;  // that the message took
    *serverUtcDelta = serverUtc - Time::UtcNow() + kWay;
  }
};

}  // namespace game
