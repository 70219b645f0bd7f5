#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"
#include "models/Fresh.h"

namespace game {

// A step of the road: an item, or a gate that its id names by a GD::Prefix.
struct TrophyRoadRewardItem {
  DESCRIBED(TrophyRoadRewardItem)
  KEY(0, requiredTrophies, int) = 0;
  KEY(1, id, Text);
  KEY(2, amount, int) = 1;
};

struct TrophyRoad {
  DESCRIBED(TrophyRoad)
  FIELD(items, List<Shared<TrophyRoadRewardItem>>) = Fresh;  // by trophies
  FIELD(RankIndexes, List<int>) = Fresh;                     // the steps that begin a new rank

  Shared<TrophyRoadRewardItem> FindItem(const Text& prefix, const Text& id) const;  // "game_event_" and "race"
  int GetCurrentRank(int nextItemIndex) const;                                      // -1 without ranks
  int GetNextRankIndex(int index) const;                                            // -1 behind the last one
};

}  // namespace game
