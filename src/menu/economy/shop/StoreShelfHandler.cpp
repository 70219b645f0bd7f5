/*
 * Puts goods into cells by two different rules. The item shelf goes by index and hides the cells
 * left over, while the pack shelf searches by store id and then by layout. Both call the base
 * first, as it adds missing cells.
 */
#include "menu/economy/shop/StoreShelfHandler.h"

#include "engine/canvas/LayoutGroup.h"
#include "menu/economy/shop/ShopManager.h"

namespace game {

REGISTER(StoreShelfHandler);
REGISTER(StoreSpecialShelfHandler);

void StoreShelfHandler::UpdateItems(const Text& shelfName, const List<Shared<StorefrontItem>>& items) {
  ItemShelf::UpdateItems(shelfName, items);
  // Rounds up: 5 items in 2 rows give (5 + 2 - 1) / 2 = 3 columns. rows must not be 0.
  if (Ref<GridGroup> grid = Get<GridGroup>()) grid->columns = (items.Count() + rows - 1) / rows;
  for (int i = 0; i < visualizers.Count(); ++i) {
    visualizers[i]->GetObject()->SetActive(i < items.Count());
    if (i >= items.Count()) continue;
    visualizers[i]->GetObject()->SetName(items[i]->id);
    visualizers[i]->Visualize(shelfName, items[i]);
  }
}

Ref<StorefrontPackVisualizer> StoreSpecialShelfHandler::CellFor(const SpecialStorefrontPack& pack) const {
  auto* cell = visualizers.Find([&](const auto& each) { return each->Shows(pack.storeId); });
  // A cell that has shown a pack keeps its target, so it isn't free for another store id.
  if (!cell)
    cell = visualizers.Find([&](const auto& each) { return !each->Target() && each->layoutId == pack.layoutId; });
  return cell ? *cell : nullptr;
}

void StoreSpecialShelfHandler::UpdateItems(const Text& shelfName, const List<Shared<SpecialStorefrontPack>>& packs) {
  PackShelf::UpdateItems(shelfName, packs);
  for (const Ref<StorefrontPackVisualizer>& cell : visualizers) cell->GetObject()->SetActive(false);
  bool showsAny = false;
  for (int i = packs.Count(); i-- > 0;) {
    if (Ref<StorefrontPackVisualizer> cell = CellFor(*packs[i])) {
      cell->Visualize(shelfName, packs[i]);
      showsAny = true;
    } else {
      Log::Info(Format("Unable to find an unused visualizer for specia pack {0} layout {1}", packs[i]->storeId,
                       packs[i]->layoutId));
    }
  }
  // The base went by the number of packs; this goes by whether one of them found a cell.
  if (disableIfShelfIsEmpty) GetObject()->SetActive(showsAny);
}

}  // namespace game
