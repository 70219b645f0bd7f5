#pragma once

#include <chrono>

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// Measures by name how long something really takes. Unknown names are ignored.
//   Stopwatch::Start("Catalogue");  ...  Stopwatch::End("Catalogue");
class Stopwatch {
 public:
  double Milliseconds() const;

  static const Stopwatch* Get(const Text& name = "");  // null for an unknown name
  static void Start(const Text& name = "");            // goes on where it was stopped
  static void Restart(const Text& name = "");
  static void Stop(const Text& name = "");
  static void Reset(const Text& name = "");                     // stopped, at zero
  static double End(const Text& name = "", bool print = true);  // its last milliseconds; -1 for an unknown name
  static void PrintMilliseconds(const Text& name = "");
  static void Dispose(const Text& name = "");

 private:
  using Clock = std::chrono::steady_clock;
  Clock::duration m_Elapsed{};  // before the present run
  Clock::time_point m_Start;
  bool m_IsRunning = false;
};

}  // namespace game
