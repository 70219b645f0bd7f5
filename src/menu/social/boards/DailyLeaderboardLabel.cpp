/*
 * Writes the player's standing on the latest daily board as a percentage, and shows the plate only
 * while he has a rank.
 */
#include "menu/social/boards/DailyLeaderboardLabel.h"

#include "engine/canvas/UiRect.h"
#include "engine/world/Object.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "menu/social/boards/PeriodLeaderboardVisualizer.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(DailyLeaderboardLabel);

void DailyLeaderboardLabel::Refresh() {
  const auto& today = LeaderboardManager::Inst().dailyTop->LatestEntry;
  auto rank = LeaderboardUtility::OwnRank(today);
  // A null entry gives a player count of 0, so nothing is read through it.
  text->SetTextValue(LeaderboardUtility::RankPercentageText(rank, today ? today->totalPlayerCount : 0));
  if (plate) plate->GetObject()->SetActive(rank.has_value());
}

}  // namespace game
