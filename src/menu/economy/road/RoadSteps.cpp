/*
 * Works out by trophies where a player stands on a road, as a step index, a share of the bar or a
 * rank; the searches count on steps sorted by required trophies.
 */
#include "menu/economy/road/RoadSteps.h"

#include "engine/base/Numbers.h"
#include "foundation/core/Tools.h"
#include "ui/localization/LocalizationOrder.h"

namespace game::RoadSteps {

int FirstAbove(const TrophyRoad& road, int trophies) {
  auto step = road.items.Find([&](const auto& one) { return one->requiredTrophies > trophies; });
  return step ? int(step - road.items.begin()) : road.items.Count();
}

float SliderPosition(const TrophyRoad& road, int trophies) {
  if (road.items.IsEmpty()) return 0;
  auto required = [&](int index) { return float(road.items[index]->requiredTrophies); };
  int next = std::min(FirstAbove(road, trophies), road.items.Count() - 1), previous = std::max(next - 1, 0);
  float toFirst = InverseLerp(0, required(0), float(trophies));
  // The + 1 keeps this range from being empty while both indexes are 0. With steps at 10, 20 and
  // 40, 20 trophies give (1 + 1/2 + 0) / 3 = 0.5, the middle of the second share.
  float toNext = InverseLerp(required(previous), required(next) + 1, float(trophies));
  return Clamp01((float(previous) + toFirst / 2 + toNext) / float(road.items.Count()));
}

int RankOfStep(const TrophyRoad& road, int index, int rankCount) {
  return std::clamp(road.GetCurrentRank(index + 1), 0, rankCount - 1);
}

int StepsToRankUp(const TrophyRoad& road, int index) { return road.GetNextRankIndex(index + 1) - index; }

Text Numeral(int steps) {
  return steps < 1 ? Text("") : LocalizationOrder::FixOrder(Tools::ConvertToRomanNumber(steps));
}

}  // namespace game::RoadSteps
