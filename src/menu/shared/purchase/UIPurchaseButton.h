#pragma once

#include "backend/client/modules/Price.h"
#include "engine/canvas/Image.h"
#include "models/Currency.h"
#include "models/TheoreticalItem.h"
#include "ui/widgets/SpriteContainer.h"
#include "ui/widgets/UIMaterialSwapper.h"
#include "ui/windows/UIPopupButton.h"

namespace game {

// Shows a price, asks, takes the price from the inventory, and then hands it to the callback, which gives it to the
// request. The price comes back when that is refused, or when nobody holds it any more. The question closes when the
// offer changes behind it.
//   button->SetCurrency(Currency::GE).SetPrice(80).SetCallback({this, &Cell::Buy});
class UIPurchaseButton : public UIButton {
  DESCRIBED(UIPurchaseButton, UIButton)

 public:
  FIELD(materialSwaper, Ref<UIMaterialSwapper>);
  FIELD(currencyIco, Ref<Image>);  // without one the icon stands in the text
  FIELD(currencyAmountText, Ref<LocalizedTextMesh>);
  FIELD(spriteContainer, Ref<SpriteContainer>);
  FIELD(useConfirmPopUp, bool) = true;
  FIELD(popUpEvenIfLackOfCurrency, bool) = true;  // and it doesn't turn grey then
  FIELD(confirmQuestion, LocalizedKey);
  FIELD(confirmButton, LocalizedKey);
  FIELD(confirmButtonStyle, ButtonStyle) = ButtonStyle::Yellow;

  StoreCurrency Currency() const { return m_Currency; }
  float Price() const { return m_Price; }
  UIPurchaseButton& SetCurrency(StoreCurrency currency);  // before the price
  UIPurchaseButton& SetCurrency(game::Currency currency);
  UIPurchaseButton& SetPrice(float newPrice);  // ends a refusal
  UIPurchaseButton& SetCallback(const Callback<tessel::HeldPrice>& action);
  UIPurchaseButton& SetGoods(const LocalizedKey& name, const List<Shared<TheoreticalItem>>& items);  // in its question
  // Grey when not. It refuses taps only with a reason, which it then tells.
  UIPurchaseButton& SetClickable(bool isClickable, const Text& reasonKey = "");
  bool IsClickable() const { return unclickableReasonKey.IsEmpty(); }

  static bool HasEnoughCurrency(StoreCurrency currency, float amount);
  void DoPurchase();
  void DoPurchaseConfirmed();

  void OnCreate() override;

 private:
  Text PriceText() const;
  const LocalizedKey& Question() const { return m_Goods.IsEmpty() ? confirmQuestion : m_GoodsName; }
  Text Offer() const;  // what it would sell now, for what; empty for nothing

  StoreCurrency m_Currency = StoreCurrency::None;
  float m_Price = std::numeric_limits<float>::lowest();
  Callback<tessel::HeldPrice> onDoPurchaseCallback;
  LocalizedKey m_GoodsName;
  List<Shared<TheoreticalItem>> m_Goods;
  Text unclickableReasonKey;
};

}  // namespace game
