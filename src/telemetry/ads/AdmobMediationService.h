#pragma once

#include "telemetry/ads/AdServiceBase.h"
#include "telemetry/ads/AdmobMediationSlot.h"

namespace game {

// Advertisements from the outside service, as far as the player has consented.
class AdmobMediationService : public AdServiceBase {
 public:
  List<Text> TestDeviceIds;  // the manager's setting

  game::Rewarded& Rewarded() override { return m_RewardedAd; }
  game::Interstitial& Interstitial() override { return m_InterstitialAd; }
  void Start() override;
  void OpenDebugTool() override;
  void OnConsentChanged() override;

 protected:
  void OnInitialize() override;

 private:
  static void PassOnConsent();
  void OnInitialized(const std::vector<services::AdAdapter>& adapters);

  AdmobMediationRewarded m_RewardedAd;
  AdmobMediationInterstitial m_InterstitialAd;
};

}  // namespace game
