#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

struct PingSetting;

// How long the way to a region and back took.
struct PingResult {
  DESCRIBED(PingResult)
  FIELD(Region, Text);
  FIELD(Timestamp, int64_t) = 0;  // UTC milliseconds, when it was complete
  FIELD(Times, List<int>) = List<int>::Empty();

  static constexpr int kUnreachable = 1'000;  // ms

  void Reset();
  int64_t MinutesElapsedSince() const;
  int TimesAverage() const;

  void Save() const;
  static Shared<PingResult> Load(const PingSetting& setting);     // absent when there is none; throws FormatFault
  static Shared<PingResult> TryLoad(const PingSetting& setting);  // logs instead
};

}  // namespace game
