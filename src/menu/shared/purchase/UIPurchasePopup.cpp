/*
 * Builds a popup that asks before a purchase, showing the goods and a button for each price. Clear
 * resets it; AddGoods and AddPurchaseButton then spawn views from templates, and each returns the
 * popup so that calls can be chained. A button's tap checks the balance and either runs the
 * caller's callback or has the main popup tell what is lacking.
 */
#include "menu/shared/purchase/UIPurchasePopup.h"

#include "engine/base/Log.h"
#include "match/rules/SpriteConst.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UICanvas.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(UIPurchasePopupButton);
REGISTER(UIPurchasePopup);

namespace {

void GoToShop(StoreCurrency currency) {
  constexpr float kScrollDelay = 0.2f;
  // Walks a copy of the list, so that an element which leaves the list as it hides can't upset the
  // loop. The shop is shown after it, or it could be hidden with the rest.
  for (const Ref<UIElement>& element : List(UICanvas::Inst()->uiElements))
    if (element) element->Hide();
  ShopManager& shop = *MenuManager::Inst()->shopManager;
  shop.uiElement->Show();
  if (auto tween = currency == StoreCurrency::GE ? shop.gemsRectTween : shop.coinsRectTween) tween->Tween(kScrollDelay);
}

void TellOfLack(StoreCurrency currency) {
  Ref<UIPopup> popup = UIPopup::Main();
  // A main popup that is already open keeps its content, and the tap has no other effect.
  if (!popup || popup->IsOpen()) return;
  popup->Clear().AddText(currency == StoreCurrency::GE ? LoKeys::OutOfGems : LoKeys::OutOfCoins);
  if (MenuManager::HasInstanceCheck())  // after a match there is no shop
    popup->AddButton(
        LoKeys::GoToShop, [=] { GoToShop(currency); }, ButtonStyle::Green);
  else
    popup->AddButton(LoKeys::Ok);
  popup->AddCloseButtons().Open();
}

}  // namespace

void UIPurchasePopupButton::Initialize(const Ref<IPopUpWindow>& window) {
  UIPopupButtonBase::Initialize(window);
  // Taken before Generate can paint the text; read later, it might be the colour for a lack.
  defaultColor = currencyText->TextColor();
}

void UIPurchasePopupButton::Generate(const LocalizedKey& key, StoreCurrency currency, float amount,
                                     const Callback<>& onAccepted) {
  m_Currency = currency;
  m_Amount = amount;
  currencyText->SetTextValue(SpriteConst::GetCurrencySpriteTag(currency) +
                             LocalizationOrder::FixOrder(GroupedNumber(amount)));
  ShowWhetherHeCan();
  TesselUserInventory& purse = *TesselManager::Inst()->Inventory;
  // Both balances are watched whatever the currency, and a change of either only works out the
  // colour anew.
  for (DataContainer<int>* balance : {&purse.Coins, &purse.Gems})
    balance->AddListener(Callback<>(this, &UIPurchasePopupButton::ShowWhetherHeCan), false);
  // The lambda holds its own copy of onAccepted, since the reference may not outlive this call.
  Generate(key.key, {this, [=, this] { CanPay() ? onAccepted() : TellOfLack(m_Currency); }}, true);
}

bool UIPurchasePopupButton::CanPay() const {
  // A price in any other currency counts as payable here.
  bool hasBalance = m_Currency == StoreCurrency::CO || m_Currency == StoreCurrency::GE;
  return !hasBalance || UIPurchaseButton::HasEnoughCurrency(m_Currency, m_Amount);
}

void UIPurchasePopupButton::ShowWhetherHeCan() {
  currencyText->SetTextColor(CanPay() ? defaultColor : insufficientCurrency);
}

UIPurchasePopup& UIPurchasePopup::Clear() {
  UIPopupWindow::Clear();
  goodsTemplate->GetTransform()->Parent()->GetObject()->SetActive(false);
  // Otherwise the condition of the former offer could close the next one.
  m_IsOffered = {};
  return *this;
}

UIPurchasePopup& UIPurchasePopup::OnlyWhile(const std::function<bool()>& isOffered) {
  m_IsOffered = isOffered;
  return *this;
}

void UIPurchasePopup::OnEachFrame() {
  UIPopupWindow::OnEachFrame();
  // Without a condition the function is empty, and calling it would throw.
  if (IsOpen() && m_IsOffered && !m_IsOffered()) Close();
}

// A few large ones, or more small ones.
UIPurchasePopup& UIPurchasePopup::AddGoods(const List<Shared<TheoreticalItem>>& goods) {
  constexpr float kWidth = 704, kWidest = 250, kShape = 1.12f, kGap = 16;
  // Four goods get 720 / 4 - 16 = 164 each, and with three gaps they fill 704 exactly; two would
  // get 344 and are held to 250. The max keeps an empty list from dividing by zero.
  float width = std::min(kWidest, (kWidth + kGap) / float(std::max(goods.Count(), 1)) - kGap);
  goodsTemplate->GetTransform()->Parent()->GetObject()->SetActive(!goods.IsEmpty());
  for (const Shared<TheoreticalItem>& item : goods) {
    UniversalTheoreticalItemVisualizer& view = Spawn(goodsTemplate);
    view.RectTransform()->SetSize({width, width * kShape});
    view.GetObject()->SetActive(true);
    view.SetTarget(item);
  }
  return *this;
}

UIPurchasePopup& UIPurchasePopup::AddPurchaseButton(const LocalizedKey& key, StoreCurrency currency, float amount,
                                                    const Callback<>& onAccepted, ButtonStyle style) {
  // A style without a template of its own takes the first one, so the list must not be empty.
  auto* etalon = popupPurchaseButtons.Find([&](const auto& button) { return button->style == style; });
  UIPurchasePopupButton& button = Spawn(etalon ? *etalon : popupPurchaseButtons.First());
  button.Initialize(static_cast<IPopUpWindow*>(this));
  button.Generate(key, currency, amount, onAccepted);
  return *this;
}

}  // namespace game
