#pragma once

#include "backend/client/modules/Price.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/shared/items/IItemVisualizer.h"
#include "models/ShopStorefront.h"

namespace game {

class LocalizedText;
class UIPurchaseButton;
class UIWatchAdButton;
struct LocalizedKey;

class IShelfItemVisualizer {
 public:
  virtual void OnUpdated() = 0;  // draws it anew

 protected:
  ~IShelfItemVisualizer() = default;
};

// Shows what anything in the shop costs, and buys it. Without buttons it only shows.
class StorefrontCell : public Component, public IShelfItemVisualizer, public IItemVisualizer {
  DESCRIBED(StorefrontCell, Component)

 public:
  FIELD(purchaseButon, Ref<UIPurchaseButton>);
  FIELD(watchAdButton, Ref<UIWatchAdButton>);
  FIELD(discountValueText, Ref<LocalizedText>);  // its parent is the sticker
  FIELD(discountLabelFixedSize, int) = -1;
  FIELD(discountLabelSeparator, Text) = "<br>";
  Text StoreShelf;
  Event<> OnPurchaseExecuted;  // the request is on its way

  Text ItemId() const override { return m_Entry ? m_Entry->Id() : Text(); }
  bool IsFreeToClaim() const;
  bool CanBeBought() const;
  bool IsBought() const;  // for now, or he has got it elsewhere
  void ExecutePurchase(const tessel::HeldPrice& price);

  void OnUpdated() override;
  void OnCreate() override;

 protected:
  void Show(const Text& storeShelf, const Shared<IStoreItem>& entry);
  virtual List<Shared<TheoreticalItem>> Goods() const = 0;
  virtual bool IsOwned() const;  // as of something of which one is enough
  bool IsCoolingDown() const;    // since it was bought
  void ShowSticker(bool isShown);

 private:
  float Price() const;
  LocalizedKey Refusal() const;  // empty while it is for sale
  bool CheckButtons();
  void ShowPrice(const LocalizedKey& refusal);
  void ShowAdvertisement(const LocalizedKey& refusal);

  Shared<IStoreItem> m_Entry;
};

template <class T>
class StorefrontItemVisualizerBase : public StorefrontCell {
 public:
  const Shared<T>& Target() const { return m_Target; }
  void Visualize(const Text& storeShelf, const Shared<T>& storefrontItem) {
    m_Target = storefrontItem;
    Show(storeShelf, storefrontItem);
  }

 private:
  Shared<T> m_Target;
};

}  // namespace game
