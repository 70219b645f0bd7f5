#pragma once

#include <functional>

#include "engine/world/Clock.h"
#include "foundation/time/Logger.h"

namespace game {

// The backend library's clock, and moments in milliseconds since 1970.
struct Time {
  static inline PerWorld<std::function<double()>> OverrideTime;

  static double time() {  // seconds from some start on
    try {
      if (*OverrideTime) return (*OverrideTime)();
    } catch (const std::exception& failure) { Logger::Exception(failure); }
    return Clock::Real();
  }
  static double ElapsedSince(double timeStamp) { return time() - timeStamp; }

  static int64_t UtcNow() { return Clock::UtcMs(); }  // the device's clock, not the server's
  static double ElapsedSinceUTC(int64_t utcTime) { return double(UtcNow() - utcTime) / 1000; }

  static int64_t ToUtc(int year, int month, int day, int hour, int minute, int second);
};

}  // namespace game
