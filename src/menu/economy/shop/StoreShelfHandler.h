#pragma once

#include "menu/economy/shop/StoreShelfBase.h"
#include "menu/economy/shop/StorefrontItemVisualizer.h"
#include "menu/economy/shop/StorefrontPackVisualizer.h"

namespace game {

using ItemShelf = StoreShelfBase<StorefrontItem, StorefrontItemVisualizer>;
using PackShelf = StoreShelfBase<SpecialStorefrontPack, StorefrontPackVisualizer>;

// Each item has the cell of its place. The grid beside it grows sideways.
class StoreShelfHandler : public ItemShelf {
  DESCRIBED(StoreShelfHandler, ItemShelf)

 public:
  FIELD(rows, int) = 1;

 protected:
  void UpdateItems(const Text& shelfName, const List<Shared<StorefrontItem>>& items) override;
};

// Each pack keeps its cell, or takes a free one of its layout.
class StoreSpecialShelfHandler : public PackShelf {
  DESCRIBED(StoreSpecialShelfHandler, PackShelf)

 protected:
  void UpdateItems(const Text& shelfName, const List<Shared<SpecialStorefrontPack>>& packs) override;

 private:
  Ref<StorefrontPackVisualizer> CellFor(const SpecialStorefrontPack& pack) const;
};

}  // namespace game
