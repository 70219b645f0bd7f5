#pragma once

#include "telemetry/ads/Ad.h"
#include "telemetry/ads/AdmobX.h"
#include "telemetry/ads/WaterfallWalker.h"

namespace game {

// A slot that fills itself by walking a waterfall, one unit at a time.
template <class Kind>
class AdmobMediationSlot : public Kind {
 public:
  AdmobMediationSlot();

  std::optional<WaterfallWalker> Walker;  // from the service's start

  void SetWaterfallWalker(const MediationSettings& settings) {
    Walker.emplace(settings, kIsRewarded ? "reward" : "inter");
  }
  AdStatus Status() const override;
  void Load() override;
  void Unload() override;
  void Reload();  // what is loaded, or on its way
  void OnAdLoadCallback(const std::shared_ptr<services::LoadedAd>& ad, const std::optional<services::AdError>& error);
  void OnAdPaid(const services::AdValue& value);

 protected:
  bool BeginShow();  // whether there is something to show
  virtual void OnClosed();

  std::shared_ptr<services::LoadedAd> m_Ad;

 private:
  static constexpr bool kIsRewarded = std::is_same_v<Kind, Rewarded>;
  static constexpr const char* kKind = kIsRewarded ? "Rewarded" : "Interstitial";
  using Wrapper = std::conditional_t<kIsRewarded, RewardedAdX, InterstitialAdX>;

  void WalkOn();
  void Ask(const Text& unitId);
  void Keep(const std::shared_ptr<services::LoadedAd>& ad);
  void Report(const services::AdError& error);

  bool m_IsOutdated = false;  // what is on its way
  bool m_IsOpen = false;
};

class AdmobMediationInterstitial : public AdmobMediationSlot<Interstitial> {
 public:
  bool Show(const Text& placement) override;

 protected:
  const char* SlotName() const override { return "AdmobMediationInterstitial"; }
};

class AdmobMediationRewarded : public AdmobMediationSlot<Rewarded> {
 public:
  AdStatus Status() const override { return isShowing ? AdStatus::Ready : AdmobMediationSlot::Status(); }
  bool Show(const Callback<>& onAdRewarded, const Text& placement) override;

 protected:
  const char* SlotName() const override { return "AdmobMediationRewarded"; }
  void OnClosed() override;

 private:
  bool isShowing = false;  // and not yet rewarded
};

}  // namespace game
