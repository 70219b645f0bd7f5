#pragma once

#include "engine/base/Described.h"
#include "foundation/time/Time.h"

namespace game::tessel {

// How often a game is believed that its player has won something. Honest ones ask once for each match, or for a bunch
// of them after an outage.
struct Allowance {
  DESCRIBED(Allowance)
  KEY(0, spent, double) = 0;
  KEY(1, utc, int64_t) = 0;  // at which it was so

  bool Take() {
    constexpr double kMost = 20, kEachMinute = 1;
    utc = std::min(utc, Time::UtcNow());  // the clock may have been ahead
    double left = std::max(0.0, spent - Time::ElapsedSinceUTC(utc) / 60 * kEachMinute);
    if (left + 1 > kMost) return false;
    spent = left + 1;
    utc = Time::UtcNow();
    return true;
  }
};

}  // namespace game::tessel
