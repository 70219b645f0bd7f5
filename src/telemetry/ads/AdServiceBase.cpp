/*
 * Paces the two slots by the title settings and keeps them loaded. Start has to come first, as it
 * sets the intervals that ShouldLoad and OnShow read; OnReady then makes the first loads and lets
 * Update work. From there Update refreshes availability and, at longer intervals, asks idle slots
 * to load.
 */
#include "telemetry/ads/AdServiceBase.h"

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"

namespace game {

namespace {

// In seconds, nearly 116 days, so longer than a run is expected to last.
constexpr float kNever = 9'999'999;
constexpr double kLoadCheckInterval = 10;

void Configure(Ad& slot, const MediationSettings& settings, bool isVerbose) {
  slot.Verbose = isVerbose;
  // The sign of the setting is ignored: -30 and 30 both allow loading 30 seconds ahead.
  slot.preloadInterval = std::abs(float(settings.preloadAdInterval));
  slot.minInterval = float(settings.minInterval);
}

bool HasPaid() {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<UserDataModel>& data = TesselManager::Inst()->User->Data.Value;
  return data && data->realMoneyPurchases.Find([](auto& paid) { return paid && AdServiceBase::IsPaid(paid->price); });
}

}  // namespace

void AdServiceBase::Start() {
  const AdSettings& settings = *Title::Settings->Ads.Value;
  Configure(Rewarded(), settings.rewardedAndroid, Verbose);
  Configure(Interstitial(), settings.interstitialAndroid, Verbose);
  // This must follow Configure, which would otherwise put the ordinary interval back in place of
  // kNever.
  if (HasPaid()) WithdrawInterstitials();
  Trace("Ad Service: Start");
}

void AdServiceBase::WithdrawInterstitials() {
  // AddInterval blocks the next show from now on, and the long minInterval keeps a later OnShow
  // from bringing back the usual pace.
  Interstitial().minInterval = kNever;
  Interstitial().AddInterval(kNever);
}

void AdServiceBase::OnReady() {
  IsReady = true;
  if (Rewarded().ShouldLoad()) Rewarded().Load();
  if (Interstitial().ShouldLoad()) Interstitial().Load();
  Trace("Ad Service: Ready");
}

void AdServiceBase::Update() {
  if (!IsReady || Clock::Frames() % 10 != 0) return;
  Rewarded().CheckIsAvalable();
  Interstitial().CheckIsAvalable();
  // The time starts at 0, so the first update after OnReady normally gets past this; later ones
  // look for loads about every 10 seconds.
  if (Clock::Real() <= nextLoadedCheckTime) return;
  if (Rewarded().ShouldLoad()) {
    Trace("Ad Service: Rewarded should be loaded");
    Rewarded().Load();
  }
  if (Interstitial().ShouldLoad()) {
    Trace("Ad Service: Interstitial should be loaded");
    Interstitial().Load();
  }
  nextLoadedCheckTime = Clock::Real() + kLoadCheckInterval;
}

void AdServiceBase::OpenDebugTool() { Trace("Ad Service: Opening the debug tool"); }

void AdServiceBase::Trace(const Text& line) const {
  if (Verbose) Log::Info(line);
}

}  // namespace game
