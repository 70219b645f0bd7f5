#pragma once

#include "engine/world/Clock.h"

namespace game {

// For a line in the log that may come often.
//   static PerWorld<OnceAMinute> s_Line;
//   if (s_Line->IsDue()) Log::Info("The door is shut.");
class OnceAMinute {
 public:
  bool IsDue() {
    if (engine::Clock::Real() < m_Next) return false;
    m_Next = engine::Clock::Real() + 60;
    return true;
  }

 private:
  double m_Next = 0;
};

}  // namespace game
