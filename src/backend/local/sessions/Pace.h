#pragma once

#include <deque>

#include "foundation/time/Time.h"

namespace game::tessel {

// Counts what happened within the last five seconds, as a game counts what it receives.
class Pace {
 public:
  static constexpr double kPeriod = 5;

  bool Take(int count, int most) {  // false, and nothing counts, when it would be more
    if (Count() + count > most) return false;
    m_Times.insert(m_Times.end(), size_t(count), Time::time());
    return true;
  }
  int Count() {
    while (!m_Times.empty() && Time::ElapsedSince(m_Times.front()) > kPeriod) m_Times.pop_front();
    return int(m_Times.size());
  }

 private:
  std::deque<double> m_Times;
};

}  // namespace game::tessel
