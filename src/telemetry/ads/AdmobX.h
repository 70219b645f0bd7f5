#pragma once

#include "engine/base/Event.h"
#include "services/Ads.h"
#include "telemetry/ads/AdImpression.h"

namespace game {

class Ad;
struct AdUnit;

// Between the slots and the outside service, which answers on its own threads.
namespace AdmobX {

Map<Text, Text> CreateAdRequest();  // the extras of a load
AdImpression CreateAdImpression(const Ad& slot, const services::AdValue& value, const AdUnit* unit);

// What the service may call anywhere: the callback runs on the main thread, a frame later.
template <class... Args>
services::Elsewhere<Args...> OnMain(Callback<Args...> callback) {
  return [ads = &services::Ads::Inst(), callback](Args... args) {
    ads->RunOnMain([callback, args...] { Guard("an advertisement", [&] { callback(args...); }); });
  };
}

}  // namespace AdmobX

template <services::Ads::Kind kKind>
struct AdX {
  using OnLoaded = Callback<std::shared_ptr<services::LoadedAd>, std::optional<services::AdError>>;

  static void Load(const Text& unitId, const OnLoaded& callback) {
    services::Ads::Inst().Load(kKind, unitId, AdmobX::CreateAdRequest(), AdmobX::OnMain(callback));
  }
  static void SubscribeOnAdFullScreenContentClosed(services::LoadedAd& ad, const Callback<>& callback) {
    ad.OnClosed(AdmobX::OnMain(callback));
  }
  static void SubscribeOnAdPaid(services::LoadedAd& ad, const Callback<services::AdValue>& callback) {
    ad.OnPaid(AdmobX::OnMain(callback));
  }
};
using InterstitialAdX = AdX<services::Ads::Kind::Interstitial>;
using RewardedAdX = AdX<services::Ads::Kind::Rewarded>;

}  // namespace game
