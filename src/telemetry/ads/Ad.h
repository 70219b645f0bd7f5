#pragma once

#include "engine/base/Described.h"
#include "foundation/core/TrackableValue.h"

namespace game {

enum class AdStatus { Idle, Loading, Ready };
ENUM_NAMES(AdStatus, Idle, Loading, Ready)

// A slot that holds one full-screen advertisement at a time, and paces them. Times are real seconds.
class Ad : public Tracked {
 public:
  Text Placement;             // of the last show
  Text Source;                // the network that filled it
  float minInterval = 0;      // after each show
  float preloadInterval = 0;  // how long before it may be shown it may load
  TrackableBool IsAvailable;  // it can be shown now
  int ShownCount = 0;         // in this run
  bool Verbose = false;

  virtual AdStatus Status() const = 0;
  virtual double NextShowTime() const { return m_NextShowTime; }
  virtual void SetNextShowTime(double time) { m_NextShowTime = time; }
  virtual void CheckIsAvalable();
  virtual bool ShouldLoad() const;
  virtual void Load() = 0;
  virtual void Unload() = 0;
  virtual void OnShow();
  void AddInterval(double seconds);  // never shortens a wait

 protected:
  virtual const char* SlotName() const = 0;  // for the log
  void Trace(const Text& line) const;        // when verbose

 private:
  double m_NextShowTime = 0;
};

// One that the player chooses to watch.
class Rewarded : public Ad {
 public:
  // Whether it is shown. The callback comes later, and only if he has earned the reward.
  virtual bool Show(const Callback<>& onAdRewarded, const Text& placement);
};

// One that the game shows by itself.
class Interstitial : public Ad {
 public:
  virtual bool Show(const Text& placement);
};

}  // namespace game
