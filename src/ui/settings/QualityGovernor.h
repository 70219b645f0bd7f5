#pragma once

namespace game::GameTools {

// Finds the quality level that the device can keep up, and remembers it. One that the player chose stays.
class QualityGovernor {
 public:
  // Once the window is open: "-quality N", now or in an earlier run, else what was found before, else the lowest for a
  // software driver.
  static void Start();
  static void WatchFrame();  // of a match: when they stay slow, the level steps down
  // After minutes of quick frames it tries a level higher, up to where such devices start; each time later than before.
  static void OnSceneLoading();
};

}  // namespace game::GameTools
