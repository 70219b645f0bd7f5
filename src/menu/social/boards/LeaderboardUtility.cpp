/*
 * Turns ranks into shares of all players, writes those as text, and finds the player's own entry
 * and country. A missing rank is carried along as -1 in numbers and as "---" in text.
 */
#include "menu/social/boards/LeaderboardUtility.h"

#include "foundation/core/Tools.h"
#include "models/BoardRewards.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/FormattedNumber.h"

namespace game {
namespace {

CountryCode AccountCountry() {
  // Without an account the country is Unknown, so HasCountry is false and OwnCountry still returns
  // a text.
  const Shared<UserAccountInfo>& account = TesselManager::Inst()->User->Account.Value;
  return account ? account->country : CountryCode::Unknown;
}

}  // namespace

float LeaderboardUtility::GetRankPercentage(std::optional<int> rank, uint32_t totalPlayerCount, bool round) {
  if (!rank || totalPlayerCount == 0) return -1;
  float percentage = BoardRewards::Percentage(*rank, totalPlayerCount);
  // Small shares keep more digits: 3.456 becomes 3.46, 12.34 becomes 12.3 and 45.6 becomes 46.
  return round ? Tools::Round(percentage, percentage < 10 ? 2 : percentage < 30 ? 1 : 0) : percentage;
}

Text LeaderboardUtility::RankPercentageText(std::optional<int> rank, uint32_t totalPlayerCount) {
  float percentage = GetRankPercentage(rank, totalPlayerCount, true);
  if (percentage < 0) return "---";
  FormattedNumber number;
  number.deciminalPlaces = 2;
  // Rank 0 is tested after the -1 above, so a board that counts no players gives "---" even for
  // the first.
  return rank == 0 ? Localization::Translate("#board_first") : Percent(number.ToString(percentage));
}

Text LeaderboardUtility::Percent(const Text& number) {
  return Format(Localization::Translate("#percent"), LocalizationOrder::FixOrder(number));
}

Shared<tessel::LeaderboardEntry> LeaderboardUtility::FindOwnEntry(const tessel::GetLeaderboardResponse& reply) {
  Text playerId = LocalPlayerInfo::PlayerID();
  // The search result goes first, so its entry wins if the player is on the page as well.
  for (const auto* entries : {&reply.searchResult, &reply.entries})
    for (const Shared<tessel::LeaderboardEntry>& entry : *entries)
      if (entry && entry->entityId == playerId) return entry;
  return {};
}

std::optional<int> LeaderboardUtility::OwnRank(const std::optional<tessel::GetLeaderboardResponse>& reply) {
  // No reply, no entry and an entry without a rank all end as nullopt.
  Shared<tessel::LeaderboardEntry> own = reply ? FindOwnEntry(*reply) : nullptr;
  return own ? own->rank : std::nullopt;
}

bool LeaderboardUtility::HasCountry() { return AccountCountry() != CountryCode::Unknown; }
Text LeaderboardUtility::OwnCountry() { return Text(EnumText(AccountCountry())).ToLower(); }

}  // namespace game
