/*
 * Copies backend rows into owned items, and finds a hero's properties in the catalogue by id.
 */
#include "models/OwnedItems.h"

#include "foundation/time/Logger.h"

namespace game {

void InventoryItemBase::SetValues(const InventoryItem& rawItem) {
  if (id != rawItem.id) Logger::Error("Error, item IDs shoudl be the same");
  id = rawItem.id;
  expire = rawItem.expire;
}

Shared<HeroProperties> InventoryHero::Properties() const { return SharedCatalog::Heroes->Get(id); }

void InventoryHero::SetValues(const InventoryItem& rawItem) {
  InventoryItemBase::SetValues(rawItem);
  auto hero = dynamic_cast<const InventoryHeroItem*>(&rawItem);
  // The base has taken over id and expiry by now; level and trophies keep their former values.
  if (!hero) return Logger::Error("Error, raw item should be an Inventory Hero type");
  lvl = hero->lvl;
  trophy = hero->trophy;
}

}  // namespace game
