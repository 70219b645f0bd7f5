#pragma once

#include "backend/local/Rules.h"

namespace game::tessel {

// What comes out of chests and the like, drawn for this player. Nothing is given yet.
List<Shared<TheoreticalItem>> Draw(const Rules& rules, const UserInventoryModel& inventory,
                                   const List<DropBucket>& buckets);

}  // namespace game::tessel
