#pragma once

#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "models/Currency.h"
#include "ui/windows/UIPopup.h"

namespace game {

// The answer that shows a price. Whoever can't pay it is shown the way to the shop.
class UIPurchasePopupButton : public UIPopupButtonBase {
  DESCRIBED(UIPurchasePopupButton, UIPopupButtonBase)

 public:
  FIELD(currencyText, Ref<LocalizedText>);
  FIELD(insufficientCurrency, Color) = Color(0.83f, 0, 0);

  void Initialize(const Ref<IPopUpWindow>& window) override;
  using UIPopupButtonBase::Generate;
  void Generate(const LocalizedKey& key, StoreCurrency currency, float amount, const Callback<>& onAccepted);

 private:
  bool CanPay() const;  // now: what he earns while he is asked counts
  void ShowWhetherHeCan();

  Color defaultColor;
  StoreCurrency m_Currency = StoreCurrency::None;
  float m_Amount = 0;
};

// Asks before something is bought. It takes nothing from the inventory.
class UIPurchasePopup : public UIPopupBase<UIPurchasePopup> {
  DESCRIBED(UIPurchasePopup, UIPopupWindow)

 public:
  FIELD(popupPurchaseButtons, List<Ref<UIPurchasePopupButton>>);  // one template for each style
  FIELD(goodsTemplate, Ref<UniversalTheoreticalItemVisualizer>);

  UIPurchasePopup& AddGoods(const List<Shared<TheoreticalItem>>& goods);
  UIPurchasePopup& AddPurchaseButton(const LocalizedKey& key, StoreCurrency currency, float amount,
                                     const Callback<>& onAccepted, ButtonStyle style);
  UIPurchasePopup& OnlyWhile(const std::function<bool()>& isOffered);  // then it closes
  UIPurchasePopup& Clear() override;
  void OnEachFrame() override;

 private:
  std::function<bool()> m_IsOffered;
};

}  // namespace game
