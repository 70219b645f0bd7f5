#pragma once

#include "models/TitleSettings.h"

// What a place on a leaderboard is worth. The game promises what the backend pays by the same sums. Rank 0 is the
// first.
namespace game::BoardRewards {

float Percentage(int rank, uint32_t players);  // of them that are ahead
const LeaderboardSettings::LeaderboardReward* Of(const List<LeaderboardSettings::LeaderboardReward>& tiers, int rank,
                                                 uint32_t players);  // none: nothing

}  // namespace game::BoardRewards
