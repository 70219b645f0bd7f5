#pragma once

namespace game::GameTools {

// Finds the quality level that the device can keep up, and remembers it.
class QualityGovernor {
 public:
  // Once the window is open: "-quality N", else what was found before, else the lowest for a software driver.
  static void Start();
  static void WatchFrame();  // of a match: when they stay slow, the level steps down
};

}  // namespace game::GameTools
