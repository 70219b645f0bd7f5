#pragma once

#include "foundation/prefs/PersistentValue.h"
#include "models/TitleSettings.h"

namespace game {

// Goes down the ad units, from the dearest, until one fills. It remembers where that was, over restarts too, and begins
// the next walk some way above.
class WaterfallWalker {
 public:
  WaterfallWalker(MediationSettings settings, const Text& key)
      : Settings(std::move(settings)), LastLoadedIndex("ll_" + key + "_idx", -1) {}

  const MediationSettings Settings;
  const PersistentInt LastLoadedIndex;
  int FailCount = 0;  // walks in a row without a fill
  const AdUnit* LastLoadedUnit = nullptr;

  bool IsLoading() const { return loadingIndex >= 0 || preWaterfallIndex >= 0; }
  bool IsExhausted() const;  // no unit is left in this walk
  Text GetNextUnitId();
  const AdUnit* GetLoadingUnit() const;
  Text GetLoadingUnitId() const { return GetUnitId(GetLoadingUnit()); }
  Text GetUnitId(const AdUnit* unit) const { return unit ? Settings.unitPrefix + unit->id : Text(); }
  bool TryIncrementPreWaterfall(const AdUnit*& unit);

  void OnLoaded();
  void OnFailedToLoad();
  int GetMinRetryInterval() const { return FailCount < 1 ? 0 : 1 << std::min(FailCount, 7); }  // seconds

 private:
  int preWaterfallIndex = -1, loadingIndex = -1;
  bool isInitial = true;
};

}  // namespace game
