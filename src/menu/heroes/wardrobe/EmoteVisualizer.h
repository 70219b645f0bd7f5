/*
 * An item view bound to emotes that adds nothing to its base.
 */
#pragma once

#include "menu/shared/items/ItemVisualizerBase.h"
#include "models/OwnedItems.h"

namespace game {

class EmoteVisualizer : public ItemVisualizerBase<InventoryEmote> {
  DESCRIBED(EmoteVisualizer, ItemVisualizerBase<InventoryEmote>)
};

}  // namespace game
