/*
 * Plays a season of 91 days through the backend's own requests, with the clock set by hand, and
 * prints how far the player has come. Each day is a login, the gifts and the matches, and each
 * match ends in ClaimAll, so what it brought is spent before the next one. No number is checked:
 * the printed lines are the result, and the tests, disabled by their names, run only when asked
 * for.
 */
#include <cstdio>

#include "backend/local/BackendWorld.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Economy.h"
#include "models/BattlePassTires.h"

namespace game::tessel {
namespace {

// A player who wins every second match, does his missions, takes all that is free and buys nothing.
class MonthTest : public BackendWorld {
 public:
  void Play(int matchesADay) {
    game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
    for (int day = 1; day <= 91; ++day) {
      // Eight hours into the next day. The matches share 14 hours, so with four a day the pause is
      // 3.5 hours and the last one comes near hour 22, before the day turns.
      Clock::SetUtc(EndOfDay(Clock::UtcMs()) + 8 * kHour);
      game.LogIn();
      TakeGifts();
      for (int match = 0; match < matchesADay; ++match) PlayMatch(match, 14 * kHour / matchesADay);
      // Zero stands for not yet, so the first such day is kept and later ones don't overwrite it.
      if (TiersReached() == kTiers && m_PassEnded == 0) m_PassEnded = day;
      if (day == 1 || day == 7 || day == 14 || day == 30 || day == 91) Report(matchesADay, day);
    }
  }

 private:
  static constexpr int64_t kHour = 3'600'000;
  static constexpr int kTiers = 30;

  int Count(const Text& id) { return Belongings::Count(Inventory(), id); }
  int TiersReached() { return Info().battlePass->claimedFreeIdx + 1; }

  void TakeGifts() {
    game.Get(PurchaseItemRequest{.storeShelf = "DAILY_ITEMS",
                                 .storeId = game.data->shopStorefront->dailyItems->item.First()->storeId});
    game.Get(PurchaseWheelspinRequest{.token = Token::AD});
  }

  void PlayMatch(int number, int64_t pause) {
    Clock::SetUtc(Clock::UtcMs() + pause);
    Run(1);  // or it would be too fast for the backend
    // The first match of a day is won. Four a day are two wins and two defeats: 2 * 10 - 2 * 3 =
    // 14 trophies.
    bool isWon = number % 2 == 0;
    game.Get(GrantMatchRewardRequest{
        .heroId = "h_panda", .trophies = isWon ? 10 : -3, .rewardKeys = isWon ? 6 : 3, .rewardCoins = isWon ? 30 : 12});
    if (number < 5)
      game.Get(
          ClaimMissionRewardRequest{.trackerId = "win_x_matches", .rewards = {Shared<TheoreticalItem>::Make("KE", 8)}});
    ClaimAll();
  }

  void ClaimAll() {
    const BattlePass& season = *backend->rules.seasons.Find(
        [&](const BattlePass& each) { return each.id == Info().battlePass->battlePassId; });
    if (BattlePassTires::BoostReachesNext(season, Count("KE"), backend->rules.progress.battlePassBoostKeysValue))
      ++m_Boosts, game.Get(BoostBattlePassRequest());
    while (!game.Get(ClaimBattlePassItemRequest()).claimedItems.IsEmpty()) {}
    while (game.Get(ClaimTrophyRoadItemRequest()).claimedItem) {}
    // Counted before the first is opened, so a chest that comes out of another of its kind waits
    // for the next ClaimAll.
    for (const char* chest : {"c_cardboard", "c_wooden", "c_steel", "c_golden"})
      for (int left = Count(chest); left > 0; --left) ++m_Chests, game.Get(OpenChestRequest{.chestId = chest});
    // Walks a copy of the list and upgrades each hero until the backend refuses, so those in front
    // spend the coins first.
    for (const Shared<InventoryHeroItem>& hero : List(Inventory().heroes))
      while (game.ErrorOf(UpgradeHeroRequest{.heroId = hero->id}) == 0) {}
  }

  void Report(int matchesADay, int day) {
    int best = 0;
    for (const Shared<InventoryHeroItem>& hero : Inventory().heroes) best = std::max(best, hero->lvl + 1);
    std::printf(
        "%2d a day, day %2d: %2d tiers, %3d boosts, %5d coins, %4d gems, %2d heroes up to level %2d, "
        "%3d chests, %4d trophies%s\n",
        matchesADay, day, TiersReached(), m_Boosts, Count("CO"), Count("GE"), Inventory().heroes.Count(), best,
        m_Chests, Belongings::Trophies(Inventory()),
        m_PassEnded ? (", pass ended on day " + std::to_string(m_PassEnded)).c_str() : "");
  }

  int m_Boosts = 0, m_Chests = 0, m_PassEnded = 0;
};

// After a change of prices or rewards: how long does a season last?
TEST_F(MonthTest, DISABLED_FourMatchesADay) { Play(4); }
TEST_F(MonthTest, DISABLED_TenMatchesADay) { Play(10); }
TEST_F(MonthTest, DISABLED_TwentyFiveMatchesADay) { Play(25); }

}  // namespace
}  // namespace game::tessel
