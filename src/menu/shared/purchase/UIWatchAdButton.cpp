#include "menu/shared/purchase/UIWatchAdButton.h"

#include "engine/base/Log.h"
#include "foundation/core/Tools.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "telemetry/ads/AdManager.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(UIWatchAdButton);

namespace {

constexpr int64_t kTokenWindow = 20 * 60'000, kViewsKept = 72 * 3'600'000;

TesselUserInventory& Inventory() { return *TesselManager::Inst()->Inventory; }
bool IsOutOfTokens() { return TesselManager::HasInstanceCheck() && Inventory().GetAvailableTokens(Token::AD) < 1; }
Rewarded* Slot() { return AdManager::HasInstanceCheck() ? &AdManager::Inst()->Service->Rewarded() : nullptr; }

void SetActive(const List<Ref<UiRect>>& parts, bool isActive) {
  for (const Ref<UiRect>& part : parts) part->GetObject()->SetActive(isActive);
}

}  // namespace

void UIWatchAdButton::OnCreate() {
  UIButton::OnCreate();
  onClickKadraEvent.Add(this, &UIWatchAdButton::DoWatchAD);
  if (TesselManager::HasInstanceCheck())
    Inventory().ConsumedAdTokens.OnUpdated.Add(this, &UIWatchAdButton::OnConsumedAdTokensUpdated);
  OnConsumedAdTokensUpdated();
  if (Slot()) Slot()->IsAvailable.OnUpdated.Add(this, &UIWatchAdButton::OnRewardedAdIsAvailable);
  OnRewardedAdIsAvailable(Slot() && Slot()->IsAvailable);
  if (adLimitTimer) adLimitTimer->OnStopped.Add(this, &UIWatchAdButton::AdLimitCheck);
  Refresh();
}

// ---- What blocks it

UIWatchAdButton& UIWatchAdButton::AddUnclickableReason(const LocalizedKey& key, const Text& text) {
  Reason* known = unclickableReasons.Find([&](const Reason& reason) { return reason.key == key; });
  (known ? *known : unclickableReasons.Add({key})).text = text;
  return OnReasonsChanged();
}

UIWatchAdButton& UIWatchAdButton::RemoveUnclickableReason(const LocalizedKey& key) {
  unclickableReasons.RemoveIf([&](const Reason& reason) { return reason.key == key; });
  return OnReasonsChanged();
}

void UIWatchAdButton::SetBlocked(const LocalizedKey& key, bool isBlocked) {
  isBlocked ? AddUnclickableReason(key) : RemoveUnclickableReason(key);
}

UIWatchAdButton& UIWatchAdButton::OnReasonsChanged() {
  if (materialSwaper) materialSwaper->SwapMaterial(IsClickable() ? -1 : 0);
  AdLimitCheck();
  return *this;
}

void UIWatchAdButton::OnRewardedAdIsAvailable(bool isAvailable) {
  SetBlocked(LoKeys::NoAdToShow, !isAvailable);
  SetActive(enableOnAdLoading, !isAvailable);
}

void UIWatchAdButton::OnConsumedAdTokensUpdated() { SetBlocked(LoKeys::AdLimitReached, IsOutOfTokens()); }

void UIWatchAdButton::AdLimitCheck() {
  if (adLimitReached != IsOutOfTokens()) {
    adLimitReached = !adLimitReached;
    SetActive(enableOnAdLimit, adLimitReached);
    if (!adLimitReached && adLimitTimer) adLimitTimer->StopTask();
    OnConsumedAdTokensUpdated();
  }
  // Also after a count-down that has freed no token, as when the limit was lowered.
  if (adLimitReached && adLimitTimer && !adLimitTimer->IsStarted())
    adLimitTimer->SetTimer(int(GetDelayUntilNextADToken())).StartTask();
}

float UIWatchAdButton::GetDelayUntilNextADToken() {
  int64_t now = TesselTime::ServerUtc(), oldest = now;
  for (int64_t stamp : Inventory().ConsumedAdTokens.Value) oldest = std::min(oldest, stamp);
  return float(oldest - now + kTokenWindow) / 1000 + 1;
}

// ---- Watching

void UIWatchAdButton::DoWatchAD() {
  if (!IsClickable()) {
    const Reason& reason = unclickableReasons.First();
    Text text = reason.text.IsEmpty() ? Localization::Translate(reason.key.key) : reason.text;
    return UIPopup::Notification()->Clear().SetTitleValue(text).Open();
  }
  if (!onAdRewardedCallback) Log::Error("Ad reward callback is null");
  if (!Slot() || !Slot()->IsAvailable) return Log::Info(LoKeys::NoAdToShow.key);
  if (!Inventory().TryConsumeTokenLocally(Token::AD, 1)) return Log::Info("Unable to consume AD Token");
  Slot()->Show({this, &UIWatchAdButton::OnAdWatched}, placement);
}

void UIWatchAdButton::OnAdWatched() { SetWatched(Watched() + 1); }

void UIWatchAdButton::Refresh() {
  if (Watched() >= count) {
    StoreWatched(0);  // first: the payout may set the button up again
    Tools::SafeInvoke(onAdRewardedCallback);
  }
  if (watchedAds) watchedAds->SetTextValue(LocalizationOrder::FixOrder(Format("{0}/{1}", Watched(), count)));
}

int UIWatchAdButton::Watched() const {
  return placementKey.IsEmpty() ? watched : SecurePlayerPrefs::GetInt(placementKey);
}

void UIWatchAdButton::StoreWatched(int value) {
  watched = value;
  if (placementKey.IsEmpty()) return;
  if (value != 0) {
    SecurePlayerPrefs::SetInt(placementKey, value);
    PlayerPrefsExtension::SetKeyTTL(placementKey, Time::UtcNow() + kViewsKept);
  } else {
    SecurePlayerPrefs::DeleteKey(placementKey);
    PlayerPrefsExtension::RemoveKeyTTL(placementKey);
  }
}

UIWatchAdButton& UIWatchAdButton::SetCallback(const Callback<>& action) {
  onAdRewardedCallback = action;
  return *this;
}

UIWatchAdButton& UIWatchAdButton::SetCount(int value) {
  if (value < 1) {
    Log::Error("Watch ad count must be larger than 0");
    return *this;
  }
  count = value;
  Refresh();
  return *this;
}

UIWatchAdButton& UIWatchAdButton::SetWatched(int value) {
  if (value < 0) {
    Log::Error("Watch ad count must be larger or equal to 0");
    return *this;
  }
  StoreWatched(value);
  Refresh();
  return *this;
}

UIWatchAdButton& UIWatchAdButton::SetPlacementKey(const Text& id) {
  placementKey = "pl_" + id;
  Refresh();
  return *this;
}

}  // namespace game
