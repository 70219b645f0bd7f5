#pragma once

#include "engine/base/Described.h"
#include "models/GD.h"

namespace game {

// So many of an item, wherever items are granted, priced or shown.
struct TheoreticalItem {
  DESCRIBED(TheoreticalItem)
  KEY(0, id, Text);
  KEY(1, itemClass, Text);
  KEY(2, amount, int) = 0;
  KEY(3, expire, int64_t) = 0;  // UTC milliseconds; 0 for never

  TheoreticalItem() = default;
  TheoreticalItem(const Text& itemId, int itemAmount)
      : TheoreticalItem(itemId, GD::ItemClass::ExtractFromId(itemId), itemAmount) {}
  TheoreticalItem(Text itemId, Text itmClass, int itemAmount = 0)
      : id(std::move(itemId)), itemClass(std::move(itmClass)), amount(itemAmount) {}
};

}  // namespace game
