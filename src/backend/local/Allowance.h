#pragma once

#include "engine/base/Described.h"
#include "foundation/time/Time.h"

namespace game::tessel {

// How often something may be done: so often at once, and so often more each minute.
struct Allowance {
  struct Rate {
    double most, eachMinute;
  };
  // Winnings that only a game knows of. Honest ones ask once for each match, or for a bunch of them after an outage.
  static constexpr Rate kWinnings{20, 1};

  DESCRIBED(Allowance)
  KEY(0, spent, double) = 0;
  KEY(1, utc, int64_t) = 0;  // at which it was so

  bool Take(Rate rate = kWinnings) {
    bool isAllowed = Has(rate);
    if (isAllowed) Spend(rate);
    return isAllowed;
  }
  bool Has(Rate rate) {
    utc = std::min(utc, Time::UtcNow());  // the clock may have been ahead
    return Left(rate) + 1 <= rate.most;
  }
  void Spend(Rate rate, double cost = 1) {
    spent = Left(rate) + cost;
    utc = Time::UtcNow();
  }
  double Left(Rate rate) const {  // of what was spent
    return std::max(0.0, spent - Time::ElapsedSinceUTC(utc) / 60 * rate.eachMinute);
  }
};

}  // namespace game::tessel
