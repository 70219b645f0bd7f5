/*
 * Takes a purchase from the tap to the callback. DoPurchase refuses, asks through the purchase
 * pop-up or goes straight on, and DoPurchaseConfirmed takes the price from the inventory and hands
 * it over. Offer() puts what is for sale into one text, and the pop-up compares it with the text
 * from when it opened, so a changed price or item ends the question. The currency must be set
 * before the price, since SetPrice checks the balance in that currency.
 */
#include "menu/shared/purchase/UIPurchaseButton.h"

#include "engine/base/Log.h"
#include "foundation/core/Tools.h"
#include "match/rules/SpriteConst.h"
#include "menu/shared/purchase/UIPurchasePopup.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(UIPurchaseButton);

namespace {

// Coins or gems; a button pays with nothing else.
std::optional<Currency> PurseOf(StoreCurrency currency) {
  if (currency == StoreCurrency::CO) return Currency::CO;
  if (currency == StoreCurrency::GE) return Currency::GE;
  return {};
}

// A pass is for one season only, and goes by the same name in all.
Text Season() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  if (!user) return {};
  const BattlePassPlayerProgress& pass = *user->playerInfo->battlePass;
  // The flag turns from true to false when the pass runs out, which changes the offer even while
  // the id stays the same.
  return Format("{0} {1}", pass.battlePassId, TesselTime::ServerUtc() < pass.utcValidUntil);
}

void Refuse(const LocalizedKey& reason) { UIPopup::Notification()->Clear().SetTitle(reason).Open(); }

}  // namespace

void UIPurchaseButton::OnCreate() {
  UIButton::OnCreate();
  onClickKadraEvent.Add(this, &UIPurchaseButton::DoPurchase);
}

// ---- Its look

UIPurchaseButton& UIPurchaseButton::SetCurrency(game::Currency currency) {
  return SetCurrency(GD::ToStoreCurrency(currency));
}

UIPurchaseButton& UIPurchaseButton::SetCurrency(StoreCurrency currency) {
  if (currency == StoreCurrency::AD || currency == StoreCurrency::None)
    Log::Error(Format("{0} is unsupported", currency));
  // The exchange stores the new currency even when this returns early. Only the icon is skipped,
  // either because nothing changed or because there is no icon or sprite source.
  if (std::exchange(m_Currency, currency) == currency || !currencyIco || !spriteContainer) return *this;
  currencyIco->SetEnabled(PurseOf(currency).has_value());
  if (PurseOf(currency))
    currencyIco->sprite =
        spriteContainer->GetSprite(currency == StoreCurrency::GE ? SpriteConst::GEM_ICO : SpriteConst::COIN_ICO);
  return *this;
}

UIPurchaseButton& UIPurchaseButton::SetPrice(float newPrice) {
  // Turns grey only when funds are lacking and no pop-up would open anyway. No reason is passed,
  // so a tap still reaches the balance check in DoPurchase, which tells of the lack.
  SetClickable((useConfirmPopUp && popUpEvenIfLackOfCurrency) || HasEnoughCurrency(m_Currency, newPrice));
  m_Price = RoundEven(newPrice);
  if (currencyAmountText) currencyAmountText->SetTextValue(PriceText());
  return *this;
}

Text UIPurchaseButton::PriceText() const {
  if (m_Price == 0) return LoKeys::Free.Value().ToUpper();
  return (currencyIco ? Text() : SpriteConst::GetCurrencySpriteTag(m_Currency)) +
         LocalizationOrder::FixOrder(GroupedNumber(m_Price));
}

UIPurchaseButton& UIPurchaseButton::SetCallback(const Callback<tessel::HeldPrice>& action) {
  onDoPurchaseCallback = action;
  return *this;
}

UIPurchaseButton& UIPurchaseButton::SetGoods(const LocalizedKey& name, const List<Shared<TheoreticalItem>>& items) {
  m_GoodsName = name;
  m_Goods = items;
  return *this;
}

UIPurchaseButton& UIPurchaseButton::SetClickable(bool isClickable, const Text& reasonKey) {
  if (materialSwaper) materialSwaper->SwapMaterial(isClickable ? -1 : 0);
  unclickableReasonKey = isClickable ? "" : reasonKey;
  return *this;
}

// ---- Buying

bool UIPurchaseButton::HasEnoughCurrency(StoreCurrency currency, float amount) {
  auto purse = PurseOf(currency);
  // A currency without a purse is never enough, not even for an amount of 0.
  return purse && double(amount) <= TesselManager::Inst()->Inventory->GetCurrency(*purse)->Value;
}

Text UIPurchaseButton::Offer() const {
  // A button that is hidden, disabled or refusing offers nothing, so a question that is still open
  // no longer matches.
  if (!GetObject()->IsActiveInHierarchy() || !Interactable() || !IsClickable()) return {};
  Text offer = Format("{0} {1} {2} {3}", Question().key, m_Currency, m_Price, Season());
  // Amounts and ids are part of the text, so other goods at the same price count as a change.
  for (const Shared<TheoreticalItem>& item : m_Goods) offer += Format(" {0} {1}", item->amount, item->id);
  return offer;
}

void UIPurchaseButton::DoPurchase() {
  if (!IsClickable()) return Refuse(unclickableReasonKey);
  if (!onDoPurchaseCallback.CanRun()) return Log::Error("No callback is listening to purchase button " + Name());
  // A price of 0 is not asked about but goes on to the balance check below.
  if (useConfirmPopUp && m_Price > 0) {
    UIPurchasePopup& popup = *UIPurchasePopup::Main();
    // The offer is captured as text now, and the Ref tells later whether the button still exists.
    auto isSame = [button = Ref<UIPurchaseButton>(this), offer = Offer()] {
      return button && button->Offer() == offer;
    };
    auto buy = [=, this] {
      // Compared once more at the moment of buying, because the offer may have changed since the
      // pop-up last looked.
      if (isSame()) DoPurchaseConfirmed();
    };
    popup.Clear().AddCloseButtons().AddText(Question());
    popup.AddGoods(m_Goods)
        .AddPurchaseButton(confirmButton, m_Currency, m_Price, {this, buy}, confirmButtonStyle)
        .OnlyWhile(isSame)
        .Open();
  } else if (HasEnoughCurrency(m_Currency, m_Price)) {
    DoPurchaseConfirmed();
  } else {
    Refuse(LoKeys::OutOfCurrecny);
  }
}

void UIPurchaseButton::DoPurchaseConfirmed() {
  auto action = onDoPurchaseCallback;  // whoever watches the balance may give the button its next task
  // Stays empty for a free offer, and the callback runs all the same.
  tessel::HeldPrice price;
  if (auto purse = PurseOf(m_Currency); purse && m_Price > 0)
    price = TesselManager::Inst()->Inventory->Pay(GD::ToTheoretical(*purse, MathX::RoundToInt(m_Price)));
  Tools::SafeInvoke(action, price);
}

}  // namespace game
