/*
 * Checks the economy's models by building them, either with their defaults or from small JSON
 * strings, and asking for prices, odds, ranks and classes. The expected values pin down edge
 * behaviour: which end of a range counts, what a missing price or id yields, and which defaults
 * survive a partial JSON. The tests share no data of their own, so they can run in any order;
 * within a test, later checks may reuse an object filled earlier, as the price book serves the
 * storefront.
 */
#include "engine/base/Json.h"
#include "models/BattlePass.h"
#include "models/BoardRewards.h"
#include "models/CountryCode.h"
#include "models/HeroConfig.h"
#include "models/ShopStorefront.h"
#include "models/TitleSettings.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct EconomyTest : TestWorld {};

TEST_F(EconomyTest, CriticalHitsComeAtBoundedIntervals) {
  // The trigger is evenly spaced here, not random: with 0.2 calls 6, 12, 18 and 24 hit, with 0.4
  // calls 3, 6, 9 and 12. Four rounds show that the count starts afresh after a hit.
  for (auto [chance, interval] : {std::pair(0.2f, 6), {0.4f, 3}}) {
    PredictiveRandomEvent event(chance, chance);
    for (int i = 1; i <= 4 * interval; ++i) EXPECT_EQ(event.Trigger(), i % interval == 0) << i;
  }
  // An event made without chances must not fire at all.
  PredictiveRandomEvent never;
  for (int i = 0; i < 1000; ++i) ASSERT_FALSE(never.Trigger());

  // since counts the misses before a hit, so the accepted gaps of 8 to 12 put the hit on the 9th
  // to 13th call. It is set to -1 because the loop's increment follows and brings it back to 0.
  PredictiveRandomEvent usual = HeroConfig().critChance;
  for (int hits = 0, since = 0; hits < 100; ++since) {
    if (!usual.Trigger()) continue;
    EXPECT_GE(since, 8);
    EXPECT_LE(since, 12);
    since = -1;
    ++hits;
  }
}

TEST_F(EconomyTest, RangesIncludeBothEnds) {
  EXPECT_EQ((MinMaxInt{1, 1}.Random()), 1);
  // For whole numbers the upper end is not drawn: {0, 3} gives 0, 1 or 2, while {1, 1} still gives
  // 1. InRange on floats does accept its upper end.
  for (int i = 0; i < 100; ++i) EXPECT_LT((MinMaxInt{0, 3}.Random()), 3);
  // In a reversed range the upper bound has the last word: 4 is raised to 5 by the lower one, then
  // cut to 2.
  EXPECT_EQ((MinMaxInt{5, 2}.Clamp(4)), 2);
  EXPECT_TRUE((MinMaxFloat{0, 0.35f}.InRange(0.35f)));
  // Lerp holds its factor at 1 and so stops at 4; the unclamped one goes on to 2 + 3 * (4 - 2) =
  // 8.
  EXPECT_EQ((FloatRange{2, 4}.Lerp(3)), 4);
  EXPECT_EQ((FloatRange{2, 4}.LerpUnclamped(3)), 8);
}

TEST_F(EconomyTest, Prices) {
  PriceBook book;
  auto entry = Shared<PriceEntry>::Make();
  entry->id = "c_golden";
  entry->GE = 10;
  book.defaultPrices = {entry};
  EXPECT_EQ(entry->GetPrice(StoreCurrency::GE, 0.25f), 7.5f);
  // An unset price is -1 and the discount is still applied to it, so half off gives -0.5. Code
  // that looks for a missing price must test for a negative number, not for -1.
  EXPECT_EQ(entry->GetPrice(StoreCurrency::CO, 0.5f), -0.5f);
  EXPECT_EQ(entry->GetPrice(StoreCurrency::AD, 0.5f), -1);
  // Left unset on purpose of the check below: the book has to write -1 even when it finds no entry
  // and returns false.
  float price;
  EXPECT_FALSE(book.GetPrice("c_golden", StoreCurrency::CO, price, 0.5f));
  EXPECT_FALSE(book.GetPrice("c_steel", StoreCurrency::GE, price, 0));
  EXPECT_EQ(price, -1);

  ShopStorefront shop;
  auto offer = [](int storeId) {
    auto item = Shared<StorefrontItem>::Make();
    item->id = "c_golden";
    item->amount = 3;
    item->storeCurrency = StoreCurrency::GE;
    item->discount = 0.1f;
    item->storeId = storeId;
    return item;
  };
  // Store id 4 stands in two sections, so the lookup below also shows that the daily items win
  // over the boosters.
  shop.boosters->item = {offer(4), offer(5)};
  shop.dailyItems->item = {offer(4)};
  auto pack = Shared<SpecialStorefrontPack>::Make();
  pack->storeId = 6;
  shop.specialPacks = {Shared<TemporaryContainer<Shared<SpecialStorefrontPack>>>::Make(pack)};
  shop.battlePass = Shared<BattlePassItem>::Make();
  shop.coins = nullptr;  // the backend may leave it out

  Shared<IStoreItem> found;
  ASSERT_TRUE(shop.TryFind(4, found));
  EXPECT_EQ(found, Shared<IStoreItem>(shop.dailyItems->item[0]));
  // The book's 10 less a tenth is 9, times the amount of 3 is 27. Without a book the answer is -1,
  // not a crash.
  EXPECT_EQ(found->GetPrice(&book), 27);
  EXPECT_EQ(found->GetPrice(nullptr), -1);
  ASSERT_TRUE(shop.TryFind(6, found));
  EXPECT_EQ(found->Id(), "special_pack");
  // The battle pass is not reachable through TryFind. A failed search also clears the result,
  // which still held the pack from the search before.
  EXPECT_FALSE(shop.TryFind(shop.battlePass->StoreId(), found));
  EXPECT_FALSE(found);
}

TEST_F(EconomyTest, TrophyRoadKnowsItsGatesAndRanks) {
  auto road = FromJson<TrophyRoad>(R"({"items": [{"requiredTrophies": 5, "id": "game_event_brawl"},
      {"requiredTrophies": 9, "id": "game_event_race", "amount": 2}], "RankIndexes": [0, 5, 12]})");
  EXPECT_EQ(road.items[0]->amount, 1);
  EXPECT_EQ(road.FindItem("game_event_", "race")->requiredTrophies, 9);
  EXPECT_FALSE(road.FindItem("game_event_", "crown"));
  // The next index is the first entry not below the given one, and the rank is that entry's
  // position. For 5 that is entry 1, for 6 it is entry 2 with 12. Past the end, as with 13, the
  // rank stays at the last position and the next index is -1.
  for (auto [index, rank, next] : {std::tuple(5, 1, 5), {6, 2, 12}, {13, 2, -1}}) {
    EXPECT_EQ(road.GetCurrentRank(index), rank);
    EXPECT_EQ(road.GetNextRankIndex(index), next);
  }
  // Without any rank indexes there is no position to give, hence -1.
  EXPECT_EQ(TrophyRoad().GetCurrentRank(0), -1);
}

TEST_F(EconomyTest, SettingsKeepWhatJsonLeavesOut) {
  // A list in the JSON replaces the default list as a whole, while lists it doesn't mention keep
  // their defaults. The rank range left out of the new entry must not match rank 1, or a
  // percentage tier would also pay by rank.
  auto boards = FromJson<LeaderboardSettings>(R"({"dailyTopRewards": [{"topPercentage": {"min": 0, "max": 2}}]})");
  EXPECT_EQ(boards.dailyTopRewards.Count(), 1);
  EXPECT_FALSE(boards.dailyTopRewards[0].topRank.InRange(1));
  EXPECT_TRUE(boards.mvpTopRewards[2].topRank.InRange(INT_MAX));

  auto season = FromJson<BattlePass>(R"({"tires": [{"keys": 3}], "extraTires": [{}], "timeRanges": [{"toUtc": 9}]})");
  EXPECT_EQ(season.tires[0].free.amount, 1);
  // One empty extra tier doesn't count as having extra tiers.
  EXPECT_FALSE(season.HasExtraTires());
  EXPECT_TRUE(season.timeRanges[0].IsIn(8));
  // The end of a time range is exclusive. Time 0 is outside as well, although the JSON gives no
  // start.
  EXPECT_FALSE(season.timeRanges[0].IsIn(9));
  EXPECT_FALSE(season.timeRanges[0].IsIn(0));
}

TEST_F(EconomyTest, APrizeReachesToTheEdgeThatItsTierNames) {
  // Takes the ranks that lie exactly on an edge, such as 3 of 10 for 30 percent, and skips the
  // others. The result must be exact: a rounding error just above 30 would cost that player the
  // prize.
  for (int players = 1; players <= 2'000; ++players)
    for (int edge : {1, 5, 10, 30})
      if (int rank = edge * players / 100; rank * 100 == edge * players)
        ASSERT_EQ(BoardRewards::Percentage(rank, uint32_t(players)), edge) << rank << " of " << players;
  const LeaderboardSettings boards;
  // The result points into the list that was passed, so that list must outlive it. Rank 4 of 10 is
  // 40 percent, beyond the last tier, and gives null.
  EXPECT_EQ(BoardRewards::Of(boards.mvpTopRewards, 3, 10), &boards.mvpTopRewards.Last());
  EXPECT_FALSE(BoardRewards::Of(boards.mvpTopRewards, 4, 10));
}

TEST_F(EconomyTest, SigningKeyIsReadButNeverWritten) {
  auto voice = FromJson<VoiceChatSettings>(R"({"tokenSigningKey": "hush", "domain": "d"})");
  EXPECT_EQ(voice.tokenSigningKey.Reveal(), "hush");
  // Settings may be written out again, so the key's text must not show up in the JSON.
  EXPECT_FALSE(ToJson(voice).Contains("hush"));
  EXPECT_TRUE(FromJson<VoiceChatSettings>(R"({"tokenSigningKey": null})").tokenSigningKey.Reveal().IsAbsent());
}

TEST_F(EconomyTest, CurrenciesAndItemClasses) {
  EXPECT_EQ(GD::CurrencyFromString("KE"), Currency::KE);
  // Names are case-sensitive, and whatever is not recognised, null included, falls back to CO.
  EXPECT_EQ(GD::CurrencyFromString("ke"), Currency::CO);
  EXPECT_EQ(GD::CurrencyFromString(nullptr), Currency::CO);
  EXPECT_TRUE(GD::ToCurrencyString(StoreCurrency::RM).IsAbsent());
  // KE has no counterpart among the store currencies and also ends up as CO.
  EXPECT_EQ(GD::ToStoreCurrency(Currency::KE), StoreCurrency::CO);
  EXPECT_EQ(GD::ToTheoretical(Currency::GE, 50).itemClass, "currency");
  // The class follows from the id's prefix, where "c_" must not be confused with "card_"; a
  // currency's id has no prefix.
  for (auto [id, itemClass] :
       {std::pair("KE", "currency"), {"card_panda", "card"}, {"c_golden", "chest"}, {"s_cape", "skin"}})
    EXPECT_EQ(GD::ItemClass::ExtractFromId(id), itemClass);
  EXPECT_TRUE(GD::ItemClass::ExtractFromId("xyz").IsAbsent());
  EXPECT_TRUE(GD::ItemClass::ExtractFromId(nullptr).IsAbsent());
}

TEST_F(EconomyTest, Countries) {
  struct {
    CountryCode code;
    const char* name;
    double latitude, longitude;
  } cases[] = {{CountryCode::Unknown, nullptr, 0, 0},
               {CountryCode(250), nullptr, 0, 0},
               {CountryCode(-1), nullptr, 0, 0},
               {CountryCode::AD, "Andorra", 42.546245, 1.601554},
               {CountryCode::CI, "Côte d'Ivoire", 7.539989, -5.54708},
               {CountryCode::MK, "Macedonia [FYROM]", 41.608635, 21.745275},
               {CountryCode::US, "United States", 37.09024, -95.712891},
               {CountryCode::ZW, "Zimbabwe", -19.015438, 29.154857}};
  // Codes without a country, even a negative one from a cast, must give a null name and 0, 0
  // instead of reading outside a table. Coordinates are compared exactly, so they have to match to
  // the last digit.
  for (auto& [code, name, latitude, longitude] : cases) {
    EXPECT_EQ(ModelExtensions::ToCountryName(code), name);
    GeoCoordinates centre = ModelExtensions::ToGeoCoordinates(code);
    EXPECT_EQ(centre.latitude, latitude);
    EXPECT_EQ(centre.longitude, longitude);
  }
  EXPECT_EQ(ModelExtensions::ToFlag(std::chrono::Wednesday), DaysOfWeek::Wednesday);
  EXPECT_EQ(ModelExtensions::ToFlag(std::chrono::Sunday), DaysOfWeek::Sunday);
  // The standard library turns weekday 7 into Sunday but keeps 8 as an invalid day, which must set
  // no flag.
  EXPECT_EQ(ModelExtensions::ToFlag(std::chrono::weekday(8)), DaysOfWeek::None);
}

}  // namespace
}  // namespace game
