/*
 * Registers the described row types of the catalogue and the inventory.
 */
#include "models/InventoryItem.h"

namespace game {

REGISTER(CatalogItem);
REGISTER(InventoryItem);
REGISTER(InventoryHeroItem);
REGISTER(UserInventoryModel);

}  // namespace game
