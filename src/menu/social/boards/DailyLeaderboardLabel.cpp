#include "menu/social/boards/DailyLeaderboardLabel.h"

#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "menu/social/boards/PeriodLeaderboardVisualizer.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(DailyLeaderboardLabel);

void DailyLeaderboardLabel::Refresh() {
  const auto& today = LeaderboardManager::Inst().dailyTop->LatestEntry;
  text->SetTextValue(
      LeaderboardUtility::RankPercentageText(LeaderboardUtility::OwnRank(today), today ? today->totalPlayerCount : 0));
}

}  // namespace game
