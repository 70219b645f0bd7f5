/*
 * An item view for skins, with parts that show only while the skin is worn.
 */
#pragma once

#include "menu/shared/items/ItemVisualizerBase.h"
#include "models/OwnedItems.h"

namespace game {

class SkinVisualizer : public ItemVisualizerBase<InventorySkin> {
  DESCRIBED(SkinVisualizer, ItemVisualizerBase<InventorySkin>)

 public:
  FIELD(enableOnWorn, List<Ref<UiRect>>);

  void ShowWorn(const List<Text>& wornIds);
};

}  // namespace game
