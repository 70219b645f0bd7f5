/*
 * Runs the two slots on the outside service. Start sets the pacing, passes on consent, gives the
 * slots their waterfalls and only then initialises the service, whose answer leads to OnReady and
 * the first loads. Replies come back through AdmobX::OnMain, so the handlers here run on the main
 * thread.
 */
#include "telemetry/ads/AdmobMediationService.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "online/data/Title.h"
#include "telemetry/ads/AdManager.h"
#include "telemetry/consent/ConsentChoices.h"

namespace game {

using services::Ads;

void AdmobMediationService::OnInitialize() { TestDeviceIds = m_Manager->testDeviceIds; }

void AdmobMediationService::Start() {
  AdServiceBase::Start();
  // Consent is handed over before any network is initialised, so that they start with the player's
  // answer.
  PassOnConsent();
  Ads& ads = Ads::Inst();
  ads.InitialiseNetwork(EnumText(GDPROption::Applovin));
  const AdSettings& settings = *Title::Settings->Ads.Value;
  // The walkers must be there before Initialise answers: OnReady calls Load, which returns at once
  // without a walker.
  m_RewardedAd.SetWaterfallWalker(settings.rewardedAndroid);
  m_InterstitialAd.SetWaterfallWalker(settings.interstitialAndroid);
  ads.Configure({.testDevices = {TestDeviceIds.begin(), TestDeviceIds.end()}});
  ads.Initialise(
      AdmobX::OnMain(Callback<std::vector<services::AdAdapter>>(this, &AdmobMediationService::OnInitialized)));
}

// The first two networks take consent through SetConsent, the third as metadata under two keys,
// both with the same value.
void AdmobMediationService::PassOnConsent() {
  for (GDPROption network : {GDPROption::Applovin, GDPROption::Iron_Source})
    Ads::Inst().SetConsent(EnumText(network), ConsentChoices::Allows(network));
  for (const char* key : {"gdpr.consent", "privacy.consent"})
    Ads::Inst().SetMetadata(EnumText(GDPROption::Kadra_Ads), key, ConsentChoices::Allows(GDPROption::Kadra_Ads));
}

// What is loaded was chosen by what held before.
void AdmobMediationService::OnConsentChanged() {
  // The new consent has to be in place before the reloads, which may send requests at once.
  PassOnConsent();
  m_RewardedAd.Reload();
  m_InterstitialAd.Reload();
}

void AdmobMediationService::OnInitialized(const std::vector<services::AdAdapter>& adapters) {
  // An adapter that is not ready is only noted in the trace; it does not hold back OnReady.
  for (const services::AdAdapter& adapter : adapters)
    Trace("Adapter: " + adapter.name + (adapter.isReady ? " is initialized." : " not ready."));
  OnReady();
}

void AdmobMediationService::OpenDebugTool() {
  AdServiceBase::OpenDebugTool();
  Callback<std::optional<services::AdError>> report = [](const std::optional<services::AdError>& error) {
    if (error) Log::Error(Format("{0} {1}", error->code, error->message));
  };
  Ads::Inst().OpenInspector(AdmobX::OnMain(report));
}

}  // namespace game
