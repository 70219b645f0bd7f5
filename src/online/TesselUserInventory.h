#pragma once

#include "foundation/core/ModuleBase.h"
#include "online/data/InventoryContainer.h"

namespace game {

class TesselManager;

// What the player owns.
class TesselUserInventory : public ModuleBase<TesselManager> {
 public:
  DataContainer<int> Coins, Gems, Keys;
  InventoryContainer<InventoryHero> Heroes{GD::IDs::HERO_IDS};
  InventoryContainer<InventoryCard> Cards{GD::IDs::CARD_IDS};
  InventoryContainer<InventoryChest> Chests{GD::IDs::CHEST_IDS};
  InventoryContainer<InventoryBooster> Boosters{GD::IDs::BOOSTER_IDS};
  InventoryContainer<InventoryEmote> Emotes{GD::IDs::EMOTE_IDS};
  InventoryContainer<InventorySkin> Skins{GD::IDs::SKIN_IDS()};
};

}  // namespace game
