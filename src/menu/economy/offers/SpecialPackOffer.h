/*
 * Declares an offer that borrows a pack from the shop and leaves counting and pauses to
 * OfferWithIntervals. It is available when the pause is over and a valid pack exists.
 */
#pragma once

#include "engine/canvas/UiRect.h"
#include "menu/economy/offers/OfferBase.h"

namespace game {

class ScrollRectTween;
class StorefrontPackVisualizer;
class UIButton;

// One of the shop's packs, to be bought on the spot.
class SpecialPackOffer : public OfferWithIntervals {
  DESCRIBED(SpecialPackOffer, OfferWithIntervals)

 public:
  FIELD(contentRect, Ref<UiRect>);
  FIELD(goToShop, Ref<UIButton>);
  FIELD(closeButton, Ref<UiRect>);
  FIELD(shopTween, Ref<ScrollRectTween>);

  static bool IsValid(const StorefrontPackVisualizer& pack);
  bool IsAvaliable() const override;
  void Show() override;
  void OnGoToShopClicked();
  void OnPurchaseExecuted();

  void OnCreate() override;

 protected:
  // Part of the stored keys, such as next_special_pack_offer. Another text would forget the
  // players' pauses and counts.
  Text PlayerPrefsKey() const override { return "special_pack_offer"; }
  List<int> IntervalsInMinutes() const override;
  void OnHide() override;

 private:
  void Copy(const StorefrontPackVisualizer& pack);
  void HideIfOver();

  // Set by Copy and cleared by OnHide, so null means that no pack is on show.
  Ref<StorefrontPackVisualizer> spawned;
};

}  // namespace game
