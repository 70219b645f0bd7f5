#pragma once

#include "backend/local/Rules.h"

namespace game::tessel {

// Cards of a hero who has no level left to gain.
bool IsUseless(const UserInventoryModel& inventory, const Text& id);

// What comes out of chests and the like, drawn for this player: nothing useless while there is anything else. Nothing
// is given yet.
List<Shared<TheoreticalItem>> Draw(const Rules& rules, const UserInventoryModel& inventory,
                                   const List<DropBucket>& buckets);

// The reward itself, or in place of a hero who has no level left to gain as many coins as he costs gems.
TheoreticalItem UsefulTo(const UserInventoryModel& inventory, const TheoreticalItem& reward, const PriceBook& prices);

}  // namespace game::tessel
