/*
 * Shows its marks while the item of the view above is in the manager's list. It refreshes on
 * creation and whenever that view reports an update.
 */
#include "menu/heroes/wardrobe/NewlyUnlockedLabel.h"

#include "engine/world/Object.h"
#include "menu/heroes/wardrobe/NewlyUnlockedLabelManager.h"

namespace game {

REGISTER(NewlyUnlockedLabel);

const Ref<IItemVisualizer>& NewlyUnlockedLabel::ItemVisualizer() {
  if (!itemVisualizer) itemVisualizer = GetInParents<IItemVisualizer>();
  return itemVisualizer;
}

void NewlyUnlockedLabel::OnCreate() {
  ItemVisualizer()->OnVisualizationUpdated.Add(this, &NewlyUnlockedLabel::Refresh);
  // The view may have been filled before this subscribed to it.
  Refresh();
}

void NewlyUnlockedLabel::Refresh() {
  bool isNew = NewlyUnlockedLabelManager::Inst()->NewlyUnlockedItems.Contains(ItemVisualizer()->ItemId());
  for (const Ref<Object>& mark : enableOnNewlyUnlocked) mark->SetActive(isNew);
}

}  // namespace game
