/*
 * Gives something for a number of watched advertisements. A tap claims what is already owed, or
 * else takes a token and shows an advertisement; the view is then added to AdViews under the
 * button's purpose, and when enough are there the callback gets them as a held price. Whatever
 * blocks the button is a keyed reason in a list, and a tap works only while that list is empty.
 * Refresh derives the whole look from AdViews, the advertisement slot and the tokens, and runs
 * again when the change counter of AdViews has moved.
 */
#include "menu/shared/purchase/UIWatchAdButton.h"

#include "backend/client/modules/AdViews.h"
#include "engine/base/Log.h"
#include "online/Session.h"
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

// In milliseconds, as GetDelayUntilNextADToken divides by 1000 to get seconds: 20 minutes.
constexpr int64_t kTokenWindow = 20 * 60'000;
const LocalizedKey kComing = "Your reward is on its way";

using Session::Inventory;
// Null while there is no AdManager, so callers test it before each use.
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
  if (Slot()) Slot()->IsAvailable.OnUpdated.Add(this, &UIWatchAdButton::OnRewardedAdIsAvailable);
  if (adLimitTimer) adLimitTimer->OnStopped.Add(this, &UIWatchAdButton::AdLimitCheck);
  // The events above tell only of changes, so the first state has to be worked out here.
  Refresh();
}

// ---- What blocks it

UIWatchAdButton& UIWatchAdButton::AddUnclickableReason(const LocalizedKey& key, const Text& text) {
  // A known key keeps its place and only gets the new text. So a key is in the list once at most,
  // however often SetBlocked repeats it.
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
  // With enough views the tap claims and needs no advertisement, and a reward on its way has a
  // reason of its own.
  bool isMissing = !isAvailable && !IsOwed() && !IsComing();
  SetBlocked(LoKeys::NoAdToShow, isMissing);
  SetActive(enableOnAdLoading, isMissing);
}

bool UIWatchAdButton::IsOutOfTokens() const {
  // A claim takes no token, so a button that is owed something isn't blocked by the limit.
  return TesselManager::HasInstanceCheck() && !IsOwed() && Inventory().GetAvailableTokens(Token::AD) < 1;
}

void UIWatchAdButton::OnConsumedAdTokensUpdated() { SetBlocked(LoKeys::AdLimitReached, IsOutOfTokens()); }

void UIWatchAdButton::AdLimitCheck() {
  if (adLimitReached != IsOutOfTokens()) {
    // The flag turns before the calls below, because SetBlocked comes back here through
    // OnReasonsChanged. The inner call then finds flag and tokens in accord, and the recursion
    // ends.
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
  // Subtracted as whole numbers first, since a float can't hold a time stamp to the millisecond.
  // An oldest token used 5 minutes ago gives (-300000 + 1200000) / 1000 + 1 = 901 seconds. The
  // extra second makes up for the fraction that the caller cuts off.
  return float(oldest - now + kTokenWindow) / 1000 + 1;
}

// ---- Watching, and what it pays

void UIWatchAdButton::DoWatchAD() {
  if (!IsClickable()) {
    // Not being clickable means that the list has at least one reason.
    const Reason& reason = unclickableReasons.First();
    Text text = reason.text.IsEmpty() ? Localization::Translate(reason.key.key) : reason.text;
    return UIPopup::Notification()->Clear().SetTitleValue(text).Open();
  }
  if (!onAdRewardedCallback) Log::Error("Ad reward callback is null");
  // Comes before the slot and the token are looked at, so a claim that was refused can be repeated
  // without another view.
  if (IsOwed()) return Claim();
  if (!Slot() || !Slot()->IsAvailable) return Log::Info(LoKeys::NoAdToShow.key);
  // Taken last, when an advertisement is known to be available, so that a tap without one costs no
  // token.
  if (!Inventory().TryConsumeTokenLocally(Token::AD, 1)) return Log::Info("Unable to consume AD Token");
  // A match may begin meanwhile: the view counts without its button, too.
  auto onWatched = [button = Ref(this), purpose = Purpose(), price = count] {
    // Purpose and price are those of the tap. If the button has been given another thing
    // meanwhile, the view still goes to the one it was watched for.
    button && button->Purpose() == purpose ? button->OnAdWatched() : AdViews::Add(purpose, price);
  };
  Slot()->Show(onWatched, placement);
}

void UIWatchAdButton::OnAdWatched() {
  // Added before IsOwed reads the views, so that the last one needed leads to the claim without
  // another tap.
  AdViews::Add(Purpose(), count);
  IsOwed() ? Claim() : Refresh();
}

void UIWatchAdButton::Claim() {
  Tools::SafeInvoke(onAdRewardedCallback, tessel::HeldPrice(std::make_shared<AdViews>(Purpose(), count)));
  Refresh();
}

void UIWatchAdButton::Refresh() {
  // Noted before the rest, so that a change made during the refresh is still seen in the next
  // frame.
  m_SeenChanges = *AdViews::Changes;
  SetActive(enableOnClaim, IsOwed() || IsComing());
  SetActive(disableOnClaim, !IsOwed() && !IsComing());
  SetBlocked(kComing, IsComing());
  OnRewardedAdIsAvailable(Slot() && Slot()->IsAvailable);
  OnConsumedAdTokensUpdated();
  if (watchedAds) watchedAds->SetTextValue(LocalizationOrder::FixOrder(Format("{0}/{1}", Watched(), count)));
}

void UIWatchAdButton::OnEachFrame() {
  if (m_SeenChanges != *AdViews::Changes) Refresh();
}

// Without a key, all buttons of one placement share their views.
Text UIWatchAdButton::Purpose() const { return placementKey.IsEmpty() ? "pl_" + placement : placementKey; }
int UIWatchAdButton::Watched() const { return AdViews::Left(Purpose()); }

// Of a thing that is sold once. Other places offer the next one meanwhile.
bool UIWatchAdButton::IsComing() const {
  return !placementKey.IsEmpty() && !IsOwed() && AdViews::Paying(placementKey) > 0;
}

UIWatchAdButton& UIWatchAdButton::SetCallback(const Callback<tessel::HeldPrice>& action) {
  onAdRewardedCallback = action;
  return *this;
}

UIWatchAdButton& UIWatchAdButton::SetCount(int value) {
  // With a count of 0, IsOwed would hold before a single view.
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
  AdViews::Set(Purpose(), value);
  Refresh();
  return *this;
}

UIWatchAdButton& UIWatchAdButton::SetPlacementKey(const Text& id) { return SetPurpose("pl_" + id); }

UIWatchAdButton& UIWatchAdButton::SetPurpose(const Text& preference) {
  placementKey = preference;
  Refresh();
  return *this;
}

}  // namespace game
