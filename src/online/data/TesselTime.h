#pragma once

#include "foundation/time/Time.h"

namespace game {

// The backend's clock, as far as it is known here. What the backend lets expire is tested against it.
struct TesselTime {
  static inline PerWorld<int64_t> serverUtcDelta;  // milliseconds

  static int64_t ServerUtc() { return Time::UtcNow() + *serverUtcDelta; }
  static double SecondsSince(int64_t utc) { return double(ServerUtc() - utc) / 1000; }
  // Whether what lasts until then is over. It began with `longest` at most, unless some clock was ahead.
  static bool IsOver(int64_t utc, int64_t longest) {
    constexpr int64_t kJitter = 60'000;  // of what is known of the backend's clock
    int64_t left = utc - ServerUtc();
    return left <= 0 || left > longest + kJitter;
  }
  static void SetServerUtcTime(int64_t serverUtc) {
    constexpr int64_t kWay = 150;  // that the message took
    *serverUtcDelta = serverUtc - Time::UtcNow() + kWay;
  }
};

}  // namespace game
