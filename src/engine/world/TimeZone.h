#pragma once

#include <cstdint>

#include "engine/base/PerWorld.h"

namespace engine {

// How far the device's wall clock is ahead of UTC at any moment: summer time begins and ends.
struct TimeZone {
  struct Change {
    int64_t utcMs = INT64_MAX, offsetMs = 0;
  };
  static inline PerWorld<Change> Next;  // of a driven world; until then it is what the clock was set to

  static int64_t OffsetMsAt(int64_t utcMs);
};

}  // namespace engine
