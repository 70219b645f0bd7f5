/*
 * Draws the price, discount and state of one shop entry, and sends its purchase. Show stores the
 * entry and calls OnUpdated, which asks Refusal whether it is for sale and hands the answer to the
 * button, the look and the sticker. The entry's currency decides which of the two buttons is
 * shown, and both lead to ExecutePurchase. From there ShopManager takes over, and the processing
 * screen covers the wait.
 */
#include "menu/economy/shop/StorefrontCell.h"

#include "foundation/math/MathX.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/CloudExtensions.h"
#include "online/data/Title.h"
#include "ui/localization/LoKeys.h"

namespace game {

REGISTER(StorefrontCell);

namespace {

constexpr int64_t kCoolingDownFrom = 6;  // s
constexpr float kLongestWait = 10;

bool OwnsPass() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  // Until the user data has arrived, the pass counts as not owned.
  return user && user->playerInfo->battlePass->isPremium;
}

}  // namespace

void StorefrontCell::OnCreate() {
  if (purchaseButon) purchaseButon->SetCallback({this, &StorefrontCell::ExecutePurchase});
  if (watchAdButton) watchAdButton->SetCallback({this, &StorefrontCell::ExecutePurchase});
}

// Doesn't test m_Entry, so callers must have done so, as OnUpdated and IsBought do before they ask
// for a refusal.
float StorefrontCell::Price() const { return m_Entry->GetPrice(&*Title::PriceBook->Value); }

bool StorefrontCell::IsFreeToClaim() const { return m_Entry && CloudExtensions::IsFreeToClaim(*m_Entry); }

bool StorefrontCell::CanBeBought() const {
  // A hidden cell can't be bought from, even if its button would be clickable.
  if (!m_Entry || !GetObject()->IsActive()) return false;
  if (m_Entry->Currency() == StoreCurrency::AD) return watchAdButton && watchAdButton->IsClickable();
  return purchaseButon && purchaseButon->IsClickable();
}

bool StorefrontCell::IsOwned() const { return CloudExtensions::OwnsAny(Goods()); }

bool StorefrontCell::IsCoolingDown() const {
  // The last seconds of a cool-down count as over: with 6 s left the entry is still refused, with
  // 5 s it is for sale again.
  return CloudExtensions::CooldownSecondsLeft(*m_Entry) >= kCoolingDownFrom;
}

LocalizedKey StorefrontCell::Refusal() const {
  auto isPass = [](const auto& item) { return item->id == GD::Boosters::PREMIUM_BATTLE_PASS; };
  // Ownership goes before the cool-down, so owned goods read Purchased even at a price of 0.
  // Claimed is left for an entry without a price that is cooling down.
  if ((OwnsPass() && Goods().Find(isPass)) || IsOwned()) return LoKeys::Purchased;
  if (!IsCoolingDown()) return LoKeys::EmptyKey;
  return Price() > 0 ? LoKeys::Purchased : LoKeys::Claimed;
}

bool StorefrontCell::IsBought() const { return m_Entry && !Refusal().key.IsEmpty(); }

// ---- Its look

void StorefrontCell::Show(const Text& storeShelf, const Shared<IStoreItem>& entry) {
  StoreShelf = storeShelf;
  m_Entry = entry;
  // This is virtual and draws the derived cell's part too, so whatever that part reads must be set
  // before Show is called, as Visualize does with its target.
  OnUpdated();
}

void StorefrontCell::OnUpdated() {
  if (!m_Entry) return;
  LocalizedKey refusal = Refusal();
  if (Ref<UIMaterialSwapper> look = Get<UIMaterialSwapper>()) look->SwapMaterial(refusal.key.IsEmpty() ? -1 : 0);
  // A cell that lacks the button for its currency is hidden, and OnVisualizationUpdated isn't
  // raised for it.
  if (!CheckButtons()) return GetObject()->SetActive(false);
  bool isForAd = m_Entry->Currency() == StoreCurrency::AD;
  if (purchaseButon) purchaseButon->GetObject()->SetActive(!isForAd);
  if (watchAdButton) watchAdButton->GetObject()->SetActive(isForAd);
  if (purchaseButon && !isForAd) ShowPrice(refusal);
  if (watchAdButton && isForAd) ShowAdvertisement(refusal);
  if (discountValueText)
    discountValueText->SetTextValue(
        isForAd ? LoKeys::Free.Value().ToUpper()
                : CloudExtensions::DiscountToText(m_Entry->Discount(), discountLabelFixedSize, discountLabelSeparator));
  // A refused entry has no sticker, whatever its discount.
  ShowSticker(refusal.key.IsEmpty() && (isForAd || m_Entry->Discount() > 0));
  OnVisualizationUpdated.RaiseGuarded();
}

bool StorefrontCell::CheckButtons() {
  StoreCurrency currency = m_Entry->Currency();
  // A cell with neither button is only for show, so any currency will do.
  if (!purchaseButon && !watchAdButton) return true;
  if (currency != StoreCurrency::AD && !purchaseButon)
    Log::Error(Format("The store visualizer does not have a Purchase Button {0} {1}", Name(), currency));
  else if (currency == StoreCurrency::AD && !watchAdButton)
    Log::Error("The store visualizer does not have Ad Button " + Name());
  else
    return true;
  return false;
}

void StorefrontCell::ShowPrice(const LocalizedKey& refusal) {
  // The price comes first because a refusal then takes the place of the amount.
  purchaseButon->SetCurrency(m_Entry->Currency()).SetPrice(Price());
  if (refusal.key.IsEmpty()) return;
  if (purchaseButon->currencyAmountText) purchaseButon->currencyAmountText->SetKey(refusal);
  purchaseButon->SetClickable(false, refusal.key);
}

void StorefrontCell::ShowAdvertisement(const LocalizedKey& refusal) {
  // Reasons are added one at a time, so those of an earlier draw are taken off first; otherwise
  // one could outlast the cool-down that caused it.
  watchAdButton->RemoveUnclickableReason(LoKeys::Purchased).RemoveUnclickableReason(LoKeys::Claimed);
  if (!refusal.key.IsEmpty()) watchAdButton->AddUnclickableReason(refusal);
  // Only a pack can name a number of advertisements; the price book has none.
  if (int views = MathX::RoundToInt(Price()); views > 0) watchAdButton->SetCount(views);
  watchAdButton->SetPlacementKey(ToText(m_Entry->StoreId()));
}

void StorefrontCell::ShowSticker(bool isShown) {
  if (discountValueText) discountValueText->GetTransform()->Parent()->GetObject()->SetActive(isShown);
}

// ---- Buying

void StorefrontCell::ExecutePurchase(const tessel::HeldPrice& price) {
  // Runs on a refusal only. After a success, ProcessStorePurchaseResult finds the way out of the
  // processing screen.
  auto endWaiting = [](const tessel::ErrorResponse&) { ShopManager::EndWaiting(); };
  ShopManager::Purchase(StoreShelf, m_Entry->StoreId(), Goods(), endWaiting, price);
  MenuManager::Inst()->navigationManager.ShowProcessing(kLongestWait);
  OnPurchaseExecuted.RaiseGuarded();
}

}  // namespace game
