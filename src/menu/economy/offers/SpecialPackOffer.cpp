/*
 * Shows one of the shop's packs, picked at random, in an element of its own. IsAvaliable and Show
 * both filter the shop's packs through IsValid; Copy then builds a second visualizer for the
 * chosen one. A purchase, the end of its time and the way to the shop all hide the element, and
 * OnHide destroys the copy and reports the answer.
 */
#include "menu/economy/offers/SpecialPackOffer.h"

#include "engine/world/Random.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/economy/shop/StorefrontPackInfoButton.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(SpecialPackOffer);

namespace {

ShopManager& Shop() { return *MenuManager::Inst()->shopManager; }

List<Ref<StorefrontPackVisualizer>> ValidPacks() {
  // A copy of the list, so that the removal below leaves the shop's own alone.
  auto packs = Shop().SpawnedPacks;
  packs.RemoveIf([](const auto& pack) { return !SpecialPackOffer::IsValid(*pack); });
  return packs;
}

}  // namespace

void SpecialPackOffer::OnCreate() { goToShop->onClickKadraEvent.Add(this, &SpecialPackOffer::OnGoToShopClicked); }

List<int> SpecialPackOffer::IntervalsInMinutes() const {
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  return settings ? settings->specialOfferPopUpIntervals : List<int>();
}

bool SpecialPackOffer::IsValid(const StorefrontPackVisualizer& pack) {
  return pack.CanBeBought() && !pack.HasFlag(StorePackFlags::HideFromPopUps);
}

bool SpecialPackOffer::IsAvaliable() const { return OfferWithIntervals::IsAvaliable() && !ValidPacks().IsEmpty(); }

void SpecialPackOffer::Show() {
  OfferWithIntervals::Show();
  auto packs = ValidPacks();
  // The last valid pack may have gone since IsAvaliable was asked. Hiding then counts as a
  // showing, like any other hide, and starts the pause.
  if (packs.IsEmpty()) {
    Log::Error("There is no special offer to show.");
    return uiElement->Hide();
  }
  // A repeated Show keeps the copy it has. The choice relies on Int leaving out its upper bound:
  // of 3 packs, 0 to 2 are valid.
  if (!spawned) Copy(*packs[Random::Int(0, packs.Count())]);
}

void SpecialPackOffer::Copy(const StorefrontPackVisualizer& pack) {
  spawned = Shop().CreateVisualizer(pack.layoutId, contentRect.Get());
  spawned->Visualize(GD::StoreShelves::SPECIAL_PACK, pack.Target());
  // Hands on the original's end, so that both run out together.
  if (pack.validUntilTimer) spawned->SetValidUntil(int64_t(pack.validUntilTimer->UtcTime()));
  if (spawned->validUntilTimer) spawned->validUntilTimer->OnStopped.Add(this, &SpecialPackOffer::HideIfOver);
  spawned->OnPurchaseExecuted.Add(this, &SpecialPackOffer::OnPurchaseExecuted);
  // The copy does without details and trial. The buttons go before the component, because they are
  // reached through it.
  if (Ref<StorefrontPackInfoButton> info = spawned->GetInChildren<StorefrontPackInfoButton>()) {
    DestroyNow(info->infoButton->GetObject());
    if (info->tryButton) DestroyNow(info->tryButton->GetObject());
    DestroyNow(info);
  }
  // Has to follow the creation of the copy, which could otherwise come after the button among the
  // siblings.
  closeButton->MoveToLast();
}

void SpecialPackOffer::OnPurchaseExecuted() { uiElement->Hide(); }

// The pack takes itself away when its time is up.
void SpecialPackOffer::HideIfOver() {
  // A timer that stops while the copy is still active leaves the offer open.
  if (spawned && !spawned->GetObject()->IsActive()) uiElement->Hide();
}

// The copy goes first: the answer may bring the next showing.
void SpecialPackOffer::OnHide() {
  // Clearing the member matters as much as the destruction: Show skips Copy while it is set.
  if (Ref<StorefrontPackVisualizer> copy = std::exchange(spawned, nullptr)) Destroy(copy->GetObject());
  Processed(Accepted);
}

void SpecialPackOffer::OnGoToShopClicked() {
  if (!spawned) return;
  // Read before the hide, which destroys the copy and clears the member.
  int storeId = spawned->Target()->storeId;
  uiElement->Hide();
  Shop().ShowPack(storeId, *shopTween);
}

}  // namespace game
