/*
 * Finds steps of the road and their ranks; RankIndexes must ascend.
 */
#include "models/TrophyRoad.h"

namespace game {

REGISTER(TrophyRoadRewardItem);
REGISTER(TrophyRoad);

Shared<TrophyRoadRewardItem> TrophyRoad::FindItem(const Text& prefix, const Text& id) const {
  // Text between the two is ignored: "game_event_big_race" fits too.
  auto found = items.Find([&](const auto& item) { return item->id.StartsWith(prefix) && item->id.EndsWith(id); });
  return found ? *found : nullptr;
}

int TrophyRoad::GetCurrentRank(int nextItemIndex) const {
  // With starts 0, 5 and 10, index 3 gives 1, and 12 gives the last, 2.
  const int* rank = RankIndexes.Find([&](int start) { return start >= nextItemIndex; });
  return rank ? int(rank - RankIndexes.begin()) : RankIndexes.Count() - 1;
}

int TrophyRoad::GetNextRankIndex(int index) const {
  // A start counts itself: 5 gives 5, 6 gives 10.
  const int* rank = RankIndexes.Find([&](int start) { return start >= index; });
  return rank ? *rank : -1;
}

}  // namespace game
