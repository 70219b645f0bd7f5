/*
 * Decides when a slot may load and when it may be shown, from its status and the earliest time of
 * the next show. Showing pushes that time on through AddInterval, which then brings IsAvailable up
 * to date.
 */
#include "telemetry/ads/Ad.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Clock.h"

namespace game {

void Ad::CheckIsAvalable() {
  bool isAvailable = Clock::Real() > NextShowTime() && Status() == AdStatus::Ready;
  if (IsAvailable.TrySetValue(isAvailable))
    Trace(Format("{0}: IsAvailable value changed: {1}", SlotName(), isAvailable));
}

// A preload interval of 0.1 or less sets no time limit. With 30, and the next show due at 100, an
// idle slot may load from 70 on.
bool Ad::ShouldLoad() const {
  return Status() == AdStatus::Idle && (preloadInterval <= 0.1f || NextShowTime() - Clock::Real() <= preloadInterval);
}

void Ad::OnShow() {
  ++ShownCount;
  AddInterval(minInterval);
}

// With the next show due at 100 and the clock at 50, adding 20 leaves 100, and adding 80 makes it
// 130.
void Ad::AddInterval(double seconds) {
  SetNextShowTime(std::max(NextShowTime(), Clock::Real() + seconds));
  Trace(Format("Adding interval: {0}, NextShowTime: {1}, Time: {2}", seconds, NextShowTime(), Clock::Real()));
  CheckIsAvalable();
}

void Ad::Trace(const Text& line) const {
  if (Verbose) Log::Info(line);
}

bool Rewarded::Show(const Callback<>&, const Text& placement) {
  Placement = placement;
  Trace("Show rewarded placement: " + placement);
  return true;
}

bool Interstitial::Show(const Text& placement) {
  Placement = placement;
  Trace("Show interstitial placement: " + placement);
  return true;
}

}  // namespace game
