/*
 * Stands in for the real service with slots driven by the clock alone. Showing one calls OnShow,
 * which moves the next show time on and so makes the slot report Loading again for a while. The
 * service passes its reward setting to the rewarded slot when it is initialised.
 */
#pragma once

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "telemetry/ads/AdServiceBase.h"

namespace game {

// Loads nothing, and is ready three seconds after its wait.
template <class Kind>
class FakeAd : public Kind {
 public:
  // It never reports Idle, so ShouldLoad stays false. Shown at 50 with a minInterval of 30, the
  // slot is due at 80 and ready after 83.
  AdStatus Status() const override {
    return Clock::Real() - this->NextShowTime() > 3 ? AdStatus::Ready : AdStatus::Loading;
  }
  void Load() override {}
  void Unload() override {}
};

class FakeInterstitialAd : public FakeAd<Interstitial> {
 public:
  bool Show(const Text&) override {
    OnShow();
    return true;
  }

 protected:
  const char* SlotName() const override { return "FakeInterstitialAd"; }
};

class FakeRewardedAd : public FakeAd<Rewarded> {
 public:
  bool simulateRewardedAdCompletedEvent = false;

  bool Show(const Callback<>& onAdRewarded, const Text&) override {
    OnShow();
    if (simulateRewardedAdCompletedEvent)
      onAdRewarded();
    else
      Log::Info("Fake Rewarded AD is not completed");
    // The result tells whether the reward was given; the show has been counted and the interval
    // added in both cases.
    return simulateRewardedAdCompletedEvent;
  }

 protected:
  const char* SlotName() const override { return "FakeRewardedAd"; }
};

// For tests: it shows nothing, and pays within the call.
class FakeAdService : public AdServiceBase {
 public:
  bool SimulateRewardedAdCompletedEvent = true;

  game::Rewarded& Rewarded() override { return m_RewardedAd; }
  game::Interstitial& Interstitial() override { return m_InterstitialAd; }

 protected:
  // The setting is copied here, so a change made after initialisation does not reach the slot.
  void OnInitialize() override { m_RewardedAd.simulateRewardedAdCompletedEvent = SimulateRewardedAdCompletedEvent; }

 private:
  FakeRewardedAd m_RewardedAd;
  FakeInterstitialAd m_InterstitialAd;
};

}  // namespace game
