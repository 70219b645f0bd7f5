#pragma once

#include "engine/base/Described.h"
#include "models/Fresh.h"
#include "models/GD.h"

namespace game {

// The backend's rows. ItemProperties.h and OwnedItems.h turn them into typed objects.

struct CatalogItem {
  DESCRIBED(CatalogItem)
  KEY(0, id, Text);
  KEY(1, itemClass, Text);
  KEY(2, displayName, Text);
  KEY(3, description, Text);
  KEY(4, customData, Text);  // JSON of the item class
};

struct InventoryItem {
  DESCRIBED(InventoryItem)
  KEY(0, id, Text);
  KEY(1, instanceId, int) = 0;
  KEY(2, count, int) = 0;
  KEY(3, expire, int64_t) = 0;  // UTC milliseconds; 0 for never

  virtual ~InventoryItem() = default;
};

struct InventoryHeroItem : InventoryItem {
  DESCRIBED(InventoryHeroItem, InventoryItem)
  KEY(4, lvl, int) = 0;  // -1: locked
  KEY(5, trophy, int) = 0;
};

struct UserInventoryModel {
  DESCRIBED(UserInventoryModel)
  KEY(0, id, Text);  // the player's
  KEY(1, currency, Map<Text, int>) = {{GD::Currency::CO, 0}, {GD::Currency::GE, 0}, {GD::Currency::KE, 0}};
  KEY(2, cards, List<Shared<InventoryItem>>) = Fresh;
  KEY(3, heroes, List<Shared<InventoryHeroItem>>) = Fresh;
  KEY(4, chests, List<Shared<InventoryItem>>) = Fresh;
  KEY(5, boosters, List<Shared<InventoryItem>>) = Fresh;
  KEY(6, emotes, List<Shared<InventoryItem>>) = Fresh;
  KEY(7, skins, List<Shared<InventoryItem>>) = Fresh;
  KEY(8, expiredItems, List<Shared<InventoryItem>>) = Fresh;  // since the last report

  explicit UserInventoryModel(Text userId = {}) : id(std::move(userId)) {}
};

}  // namespace game
