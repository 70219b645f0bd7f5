#pragma once

#include "backend/protocol/Leaderboards.h"

namespace game::LeaderboardUtility {

// Which part of all players is ahead: 0 for the best, -1 without a rank. Rounded, small ones keep their decimals.
float GetRankPercentage(std::optional<int> rank, uint32_t totalPlayerCount, bool round);
Text RankPercentageText(std::optional<int> rank, uint32_t totalPlayerCount);  // "3.5%", "No. 1", or "---"
Text Percent(const Text& number);                                             // as the language writes it

Shared<tessel::LeaderboardEntry> FindOwnEntry(const tessel::GetLeaderboardResponse& reply);
std::optional<int> OwnRank(const std::optional<tessel::GetLeaderboardResponse>& reply);

bool HasCountry();
Text OwnCountry();  // "de", or "unknown"

}  // namespace game::LeaderboardUtility
