/*
 * Picks the ad unit to ask for next. A walk goes through the pre-waterfall first, then through the
 * main units from a point worked out from the last result, and ends in OnLoaded or OnFailedToLoad,
 * which reset both indexes to -1.
 */
#include "telemetry/ads/WaterfallWalker.h"

namespace game {

bool WaterfallWalker::IsExhausted() const {
  // An empty list counts as finished, since its index of -1 equals its count less one.
  return preWaterfallIndex == Settings.preWaterfall.Count() - 1 && loadingIndex == Settings.units.Count() - 1;
}

bool WaterfallWalker::TryIncrementPreWaterfall(const AdUnit*& unit) {
  if (preWaterfallIndex >= Settings.preWaterfall.Count() - 1) return false;
  unit = &Settings.preWaterfall[++preWaterfallIndex];
  return true;
}

Text WaterfallWalker::GetNextUnitId() {
  if (const AdUnit * unit; TryIncrementPreWaterfall(unit)) return GetUnitId(unit);
  if (Settings.units.IsEmpty()) return {};
  int64_t next = loadingIndex + 1;
  // The first main unit of a walk is relative to the remembered one. With 7 units, 6 remembered
  // and a delta of -2, the walk asks 4, 5 and 6. A sum below 0 is clamped to the first unit.
  if (loadingIndex < 0)
    next = int64_t(LastLoadedIndex.Value()) +
           (std::exchange(isInitial, false) ? Settings.initialReloadDeltaIndex : Settings.reloadDeltaIndex);
  loadingIndex = int(std::clamp<int64_t>(next, 0, Settings.units.Count() - 1));
  return GetLoadingUnitId();
}

const AdUnit* WaterfallWalker::GetLoadingUnit() const {
  // The main index is tested first because the pre-waterfall index stays on its last entry during
  // the main walk.
  if (loadingIndex >= 0) return &Settings.units[loadingIndex];
  return preWaterfallIndex >= 0 ? &Settings.preWaterfall[preWaterfallIndex] : nullptr;
}

void WaterfallWalker::OnLoaded() {
  FailCount = 0;
  LastLoadedIndex.SetValue(loadingIndex);
  // The unit must be read before the indexes are reset. It points into Settings, so it lives as
  // long as the walker.
  LastLoadedUnit = GetLoadingUnit();
  loadingIndex = preWaterfallIndex = -1;
}

void WaterfallWalker::OnFailedToLoad() {
  loadingIndex = preWaterfallIndex = -1;
  ++FailCount;
  LastLoadedIndex.SetValue(Settings.units.Count() - 1);
}

}  // namespace game
