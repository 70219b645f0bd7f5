/*
 * Loads, keeps and shows one advertisement per slot. Load starts a walk, WalkOn asks for one unit
 * after another, and OnAdLoadCallback keeps the answer, asks again or walks on. A kept
 * advertisement stays in m_Ad until Unload; closing it leads back to Load. The walker's indexes
 * mark the request under way, so they must not move before its answer has been dealt with.
 */
#include "telemetry/ads/AdmobMediationSlot.h"

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "online/GameEvents.h"
#include "ui/windows/Attention.h"

namespace game {

using services::AdError;
using services::LoadedAd;

template <class Kind>
AdmobMediationSlot<Kind>::AdmobMediationSlot() {
  Attention::Enter(this, Attention::Ad, [this] { return m_IsOpen; });
}

template <class Kind>
AdStatus AdmobMediationSlot<Kind>::Status() const {
  // A kept advertisement that can no longer be shown does not count as ready, so the slot falls
  // back to idle and may load anew.
  if (m_Ad && m_Ad->CanShow()) return AdStatus::Ready;
  return Walker && Walker->IsLoading() ? AdStatus::Loading : AdStatus::Idle;
}

template <class Kind>
void AdmobMediationSlot<Kind>::Load() {
  // ShouldLoad needs an idle slot, so a call in the middle of a walk does nothing and two walks
  // never overlap.
  if (!Walker || !this->ShouldLoad()) return;
  this->Trace(Format("{0} ad loading", kKind));
  Unload();
  WalkOn();
}

template <class Kind>
void AdmobMediationSlot<Kind>::Unload() {
  if (!m_Ad) return;
  std::exchange(m_Ad, nullptr)->Destroy();
  // The check runs a frame later, so it sees the state after whatever the caller does next, such
  // as starting a walk.
  AdmobX::OnMain(Callback<>(this, &Ad::CheckIsAvalable))();
}

template <class Kind>
void AdmobMediationSlot<Kind>::Reload() {
  // A request under way cannot be called back; its answer is marked here and dropped when it
  // arrives.
  m_IsOutdated = Walker && Walker->IsLoading();
  if (!m_Ad) return;
  Unload();
  Load();
}

template <class Kind>
void AdmobMediationSlot<Kind>::WalkOn() {
  if (!Walker->IsExhausted()) return Ask(Walker->GetNextUnitId());
  this->Trace(Format("{0} waterfall finished with no ads", kKind));
  // This raises FailCount, so it must come before the interval is read: the first failed walk
  // gives 2 seconds, the second 4, and from the seventh on it stays at 128.
  Walker->OnFailedToLoad();
  this->AddInterval(Walker->GetMinRetryInterval());
}

template <class Kind>
void AdmobMediationSlot<Kind>::Ask(const Text& unitId) {
  Wrapper::Load(unitId, {this, &AdmobMediationSlot::OnAdLoadCallback});
}

template <class Kind>
void AdmobMediationSlot<Kind>::OnAdLoadCallback(const std::shared_ptr<LoadedAd>& ad,
                                                const std::optional<AdError>& error) {
  if (error) Report(*error);
  bool isOutdated = std::exchange(m_IsOutdated, false);
  if (ad && ad->CanShow() && !isOutdated) return Keep(ad);
  if (ad) ad->Destroy();
  // An outdated answer says nothing about the unit under the new consent, so the same unit is
  // asked again; the walker has not moved yet.
  isOutdated ? Ask(Walker->GetLoadingUnitId()) : WalkOn();
}

template <class Kind>
void AdmobMediationSlot<Kind>::Report(const AdError& error) {
  Text line = Format("{0} failed to load: {1} {2}", kKind, Walker->GetLoadingUnitId(), error.message);
  // An empty answer is an ordinary step of a walk and goes to the trace only. Other failures are
  // logged as errors.
  for (const char* noFill : {"No ads meet eCPM floor", "no fill", "No ad to show"})
    if (error.message.FoldCase().Contains(Text(noFill).FoldCase())) return this->Trace(line);
  Log::Error(line);
}

template <class Kind>
void AdmobMediationSlot<Kind>::Keep(const std::shared_ptr<LoadedAd>& ad) {
  this->Trace(Format("{0} ad loaded", kKind));
  Walker->OnLoaded();
  m_Ad = ad;
  std::vector<Text> sources = ad->SourceNames();
  this->Source = sources.empty() ? Text() : sources.front();
  // OnClosed is virtual, so a rewarded slot gets its own override through this pointer.
  Wrapper::SubscribeOnAdFullScreenContentClosed(*ad, {this, &AdmobMediationSlot::OnClosed});
  Wrapper::SubscribeOnAdPaid(*ad, {this, &AdmobMediationSlot::OnAdPaid});
  this->CheckIsAvalable();
}

template <class Kind>
void AdmobMediationSlot<Kind>::OnAdPaid(const services::AdValue& value) {
  // OnLoaded has reset the loading indexes by now, so the unit comes from LastLoadedUnit.
  AdImpression impression = AdmobX::CreateAdImpression(*this, value, Walker->LastLoadedUnit);
  (kIsRewarded ? GameEvents::OnRewardedAdImpression : GameEvents::OnInterstitialAdImpression)
      ->RaiseGuarded(&impression);
  this->Trace(Format("On {0} Ad Paid: {1}", kKind, ToJson(impression)));
}

template <class Kind>
bool AdmobMediationSlot<Kind>::BeginShow() {
  if (!m_Ad || !m_Ad->CanShow()) {
    Log::Error("Ad is not Ready");
    return false;
  }
  this->OnShow();
  m_IsOpen = true;
  return true;
}

template <class Kind>
void AdmobMediationSlot<Kind>::OnClosed() {
  m_IsOpen = false;
  // Load does nothing while the next show is further off than the preload interval; the service's
  // Update tries again later.
  Load();
}

// The bodies of the template are in this file, so both kinds have to be instantiated here for
// other files to link.
template class AdmobMediationSlot<Interstitial>;
template class AdmobMediationSlot<Rewarded>;

bool AdmobMediationInterstitial::Show(const Text& placement) {
  Interstitial::Show(placement);
  if (!BeginShow()) return false;
  m_Ad->Show();
  return true;
}

bool AdmobMediationRewarded::Show(const Callback<>& onAdRewarded, const Text& placement) {
  Rewarded::Show(onAdRewarded, placement);
  if (!BeginShow()) return false;
  // While this is set, Status reports Ready, which keeps Load from starting a walk during the
  // show.
  isShowing = true;
  m_Ad->Show(AdmobX::OnMain(Callback<>(this, [this, onAdRewarded] {
    isShowing = false;
    onAdRewarded();
  })));
  return true;
}

// Closed early, it gets no reward that would free the slot.
void AdmobMediationRewarded::OnClosed() {
  // Cleared before the base runs, whose Load would otherwise find the slot Ready and do nothing.
  isShowing = false;
  AdmobMediationSlot::OnClosed();
}

}  // namespace game
