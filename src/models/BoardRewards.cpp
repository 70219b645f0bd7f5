#include "models/BoardRewards.h"

namespace game::BoardRewards {

// Multiplied first: three tenths of a hundred would be more than 30.
float Percentage(int rank, uint32_t players) { return float(rank) * 100 / float(players); }

const LeaderboardSettings::LeaderboardReward* Of(const List<LeaderboardSettings::LeaderboardReward>& tiers, int rank,
                                                 uint32_t players) {
  const float percentage = Percentage(rank, players);
  return tiers.Find([=](const LeaderboardSettings::LeaderboardReward& tier) {
    return tier.topRank.InRange(rank) && tier.topPercentage.InRange(percentage);
  });
}

}  // namespace game::BoardRewards
