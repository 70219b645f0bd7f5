#pragma once

#include "engine/world/Clock.h"

namespace engine {

// Whole microseconds, so that nothing drifts.
struct Clock::State {
  int64_t now = 0;  // game time
  int64_t delta = 0;
  int64_t real = 0;
  int64_t realDelta = 0;
  int64_t stepped = 0;  // game time of the last physics step
  int64_t sceneLoaded = 0;
  int64_t drivenUtcMs = 1'700'000'000'000;  // at start-up
  int64_t localOffsetMs = 0;
  int frames = 0;
  int steps = 0;
  int frameRate = -1;
  float scale = 1;
  bool inStep = false;
};

}  // namespace engine
