/*
 * Plays a client against an in-process backend and checks what each request does to the player's
 * money, items and progress. Requests go through `game`: Get returns the answer, ErrorOf the error
 * code, with 0 for success. Inventory() and Info() reach the stored user directly, so that a test
 * can set up a balance without earning it. Time moves through Clock::SetUtc, and the effects of a
 * new day or season are read after the next LogIn, which also renews game.data. A new player has
 * 100 coins (CO), 30 gems (GE) and no keys (KE), and many of the expected sums start from these.
 */
#include "backend/local/BackendWorld.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"
#include "models/SpecialOffers.h"
#include "online/data/RewardMultiplier.h"

namespace game::tessel {
namespace {

class EconomyTest : public BackendWorld {
 public:
  int Count(const Text& id) { return Belongings::Count(Inventory(), id); }
  // Gives an item inside a backend transaction, as a real gift would arrive. An expire of 0 means
  // that the item is kept for good; otherwise it is a UTC time in milliseconds. Number has to
  // follow Give, as it works on the items just added, with the user's own lastInstanceId as its
  // counter.
  void Give(const Text& id, int amount, int64_t expire = 0) {
    auto item = Shared<TheoreticalItem>::Make(id, amount);
    item->expire = expire;
    backend->Transact("a gift", [&] {
      LocalUser& user = *backend->users.Find(game.Id());
      Belongings::Give(*user.inventory, *item);
      Belongings::Number(*user.inventory, user.lastInstanceId);
      return true;
    });
  }
  // Sends whatever rewards the test names, as a client would, and returns what the backend really
  // gave.
  LocalUser::Items Claim(const Text& trackerId, LocalUser::Items rewards) {
    return game.Get(ClaimMissionRewardRequest{.trackerId = trackerId, .rewards = rewards}).claimedItems;
  }
  void LogInAfter(int64_t ms) {
    Clock::SetUtc(Clock::UtcMs() + ms);
    game.LogIn();
  }
};

// The order matters, as each step spends what the one before left: the upgrade takes 50 of the 100
// coins and the panda's cards, so a second upgrade fails for want of cards.
TEST_F(EconomyTest, TakesThePrice) {
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  EXPECT_EQ(game.Get(UpgradeHeroRequest{.heroId = "h_panda"}).currency["CO"], 50);
  EXPECT_EQ(Belongings::Count(Inventory(), "card_panda"), 0);
  EXPECT_EQ(game.ErrorOf(UpgradeHeroRequest{.heroId = "h_panda"}), int(ErrorCode::Forbidden)) << "no cards";
  EXPECT_EQ(game.ErrorOf(UnlockHeroRequest{.heroId = "h_penguin"}), int(ErrorCode::Forbidden)) << "30 of 150 gems";

  // Enough for one crate and not for two: 400 - 350 leaves 50.
  Inventory().currency["CO"] = 400;
  PurchaseItemRequest crate{.storeShelf = "CHESTS", .storeId = 102};
  auto bought = game.Get(crate);
  EXPECT_EQ(bought.claimedItems.First()->id, "c_wooden");
  EXPECT_EQ(bought.latestPurchases.Last()->price, 350);
  EXPECT_EQ(game.ErrorOf(crate), int(ErrorCode::Forbidden));
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 50) << "a refused purchase costs nothing";

  auto opened = game.Get(OpenChestRequest{.chestId = "c_wooden"});
  EXPECT_EQ(opened.claimedItems.First()->id, "CO");
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 50 + opened.claimedItems.First()->amount);
  EXPECT_EQ(game.ErrorOf(OpenChestRequest{.chestId = "c_wooden"}), int(ErrorCode::Forbidden));
  // Paying with the GE token takes 10 gems, so 30 become 20. The bonus is then used up, and the
  // same claim is refused below.
  EXPECT_FALSE(game.Get(ClaimBonusRequest{.token = Token::GE, .bonusItems = opened.bonusItems}).claimedItems.IsEmpty());
  EXPECT_EQ(Belongings::Count(Inventory(), "GE"), 20);
  EXPECT_EQ(game.ErrorOf(ClaimBonusRequest{.bonusItems = opened.bonusItems}), int(ErrorCode::Forbidden));

  // The store id is read from today's storefront because daily ids change with the date; ten less
  // is the id from the day before.
  PurchaseItemRequest present{.storeShelf = "DAILY_ITEMS",
                              .storeId = game.data->shopStorefront->dailyItems->item.First()->storeId};
  EXPECT_EQ(game.Get(present).claimedItems.First()->id, "c_cardboard");
  EXPECT_EQ(game.ErrorOf(present), int(ErrorCode::Forbidden)) << "one a day";
  present.storeId -= 10;
  EXPECT_EQ(game.ErrorOf(present), int(ErrorCode::Forbidden)) << "it was yesterday's";
}

// The client names the reward to be doubled, but the backend pays by the match that it granted:
// 5,000 are asked for and 20 paid. That makes 100 + 20 + 20 = 140 coins, for 10 gems. The second
// attempt finds no match left to double.
TEST_F(EconomyTest, DoublesARewardOnce) {
  game.Get(GrantMatchRewardRequest{.rewardCoins = 20});
  auto coins = [](int amount) { return List{Shared<TheoreticalItem>::Make("CO", amount)}; };
  EXPECT_EQ(game.Get(DoubleMatchRewardRequest{.token = Token::GE, .reward = coins(5'000)}).reward.First()->amount, 20);
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 140);
  EXPECT_EQ(Belongings::Count(Inventory(), "GE"), 20);
  EXPECT_EQ(game.ErrorOf(DoubleMatchRewardRequest{.reward = coins(20)}), int(ErrorCode::Forbidden));
  EXPECT_EQ(game.ErrorOf(GrantMatchRewardRequest{.rewardCoins = -20}), int(ErrorCode::BadRequest));
}

// Steps of the trophy road and tiers of the battle pass are claimed strictly in turn. A claim that
// is too early or out of turn is no error: it succeeds with an empty answer, hence the checks on
// the item and not on ErrorOf.
TEST_F(EconomyTest, RewardsProgress) {
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  EXPECT_FALSE(game.Get(ClaimTrophyRoadItemRequest()).claimedItem);
  // 20 trophies reach the first two steps, coins and then the chicken event, and the third claim
  // comes back empty.
  Inventory().heroes.First()->trophy = 20;
  EXPECT_FALSE(game.Get(ClaimTrophyRoadItemRequest{.requiredTrophies = 20}).claimedItem) << "it isn't its turn";
  EXPECT_EQ(game.Get(ClaimTrophyRoadItemRequest()).claimedItem->id, "CO");
  EXPECT_EQ(game.Get(ClaimTrophyRoadItemRequest()).claimedItem->id, "game_event_chicken");
  EXPECT_FALSE(game.Get(ClaimTrophyRoadItemRequest()).claimedItem);
  Inventory().heroes.First()->trophy = 135;
  // Moves the mark of the last claimed step by hand, so that the next claim looks just above 115
  // and the steps between needn't be played through.
  Info().trophyRoad->maxRewardClaimedTrophies = 115;
  EXPECT_EQ(game.Get(ClaimTrophyRoadItemRequest()).claimedItem->id, "c_cardboard");
  EXPECT_EQ(Belongings::Count(Inventory(), "c_cardboard"), 1);

  EXPECT_TRUE(game.Get(ClaimBattlePassItemRequest()).claimedItems.IsEmpty());
  // The boost brings the keys from 0 to 30, which reach free tiers 0 and 1 but not the third.
  EXPECT_EQ(game.Get(BoostBattlePassRequest()).keys, 30);
  EXPECT_TRUE(game.Get(ClaimBattlePassItemRequest{.tire = 1}).claimedItems.IsEmpty()) << "it isn't its turn";
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest()).claimedItems.First()->id, "CO");
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest()).claimedItems.First()->id, "c_cardboard");
  EXPECT_TRUE(game.Get(ClaimBattlePassItemRequest()).claimedItems.IsEmpty()) << "35 keys";
  // Unlike a tier out of reach, the premium row without the premium pass is an error.
  EXPECT_EQ(game.ErrorOf(ClaimBattlePassItemRequest{.premium = true}), int(ErrorCode::Forbidden));

  int pushes = 0;
  // Adds 1 for each pushed message that shows the pass as premium. The push comes apart from the
  // answer to the purchase, so the test has to wait for it with Until.
  game.client.Client->Messages.AddListener<CombinedDataMessage>(
      [&](int, const CombinedDataMessage& pushed) { pushes += pushed.userData->playerInfo->battlePass->isPremium; });
  Inventory().currency["GE"] = 450;
  game.Get(PurchaseItemRequest{.storeShelf = "BOOSTER", .storeId = 203});
  EXPECT_TRUE(game.Until([&] { return pushes == 1; }));
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest{.premium = true}).claimedItems.First()->id, "h_kangaroo");
  EXPECT_EQ(Belongings::Count(Inventory(), "h_kangaroo"), 1);

  // The gems are filled up again so that the refusal can come only from the pass being owned
  // already, not from the price.
  Inventory().currency["GE"] = 450;
  EXPECT_EQ(game.ErrorOf(PurchaseItemRequest{.storeShelf = "BOOSTER", .storeId = 203}), int(ErrorCode::Forbidden));
}

TEST_F(EconomyTest, AHeroWithoutALevelLeftIsWorthCoins) {
  // The first copy of a hero unlocks level 0 and each further one adds a level, so ten copies make
  // level 9, the highest. Another copy has nothing left to raise.
  for (const char* hero : {"h_kangaroo", "h_bunny"}) Belongings::Give(Inventory(), {hero, 10});
  Info().battlePass->isPremium = true;
  Inventory().currency["KE"] = 5;
  Inventory().heroes.First()->trophy = 65;
  // With 64 as the last claimed mark and 65 trophies, the step at exactly 65 is the next one due.
  Info().trophyRoad->maxRewardClaimedTrophies = 64;
  const int coins = Count("CO");
  const auto tier = game.Get(ClaimBattlePassItemRequest{.premium = true});
  EXPECT_EQ(tier.claimedItems.First()->id, "CO");
  EXPECT_EQ(tier.claimedItems.First()->amount, 600);
  const auto step = game.Get(ClaimTrophyRoadItemRequest());
  EXPECT_EQ(step.claimedItem->id, "CO");
  EXPECT_EQ(step.claimedItem->requiredTrophies, 65);
  // 600 coins stand in for the hero of the first premium tier and 300 for the one on the trophy
  // road.
  EXPECT_EQ(Count("CO"), coins + 600 + 300);
}

TEST_F(EconomyTest, TimePasses) {
  Info().keyTokens = 0;
  int64_t now = Clock::UtcMs();
  // Seven hours hold two whole spans of three hours, so 2 * 10 = 20 tokens; the seventh hour adds
  // nothing yet. The refill then adds 50 and works once a day.
  Clock::SetUtc(now + 7 * 3'600'000);
  game.LogIn();
  EXPECT_EQ(game.data->userData->playerInfo->keyTokens, 20) << "ten each three hours";
  EXPECT_EQ(game.Get(RefillKeyTokensRequest()).keyTokens, 70);
  EXPECT_EQ(game.ErrorOf(RefillKeyTokensRequest()), int(ErrorCode::Forbidden));

  Inventory().currency["KE"] = 500;
  // The LL keeps the product in 64 bits: 100 days are 8,640,000,000 ms, too many for a 32-bit int.
  // So long a wait would earn thousands of tokens, but they stop at 100.
  Clock::SetUtc(now + 100LL * 24 * 3'600'000);
  game.LogIn();
  EXPECT_EQ(game.data->userInventory->currency["KE"], 0) << "another season";
  EXPECT_EQ(game.data->userData->playerInfo->keyTokens, 100);
}

// Rewards that were reached but not claimed are paid by the first login after the season's end,
// and the player is told of them once, through a JSON list in his variables.
TEST_F(EconomyTest, ASeasonThatEndsGivesAllThatWasReached) {
  PlayerInfo& info = Info();
  const BattlePass& season = backend->rules.seasons.First();
  info.battlePass->isPremium = true;
  // Index 0 means that the first free tier has been claimed; -1, as checked after the change of
  // season, means that none has.
  info.battlePass->claimedFreeIdx = 0;
  // Reaches the last tier and two of the extra ones beyond it.
  Inventory().currency["KE"] = season.tires.Last().keys + 2 * season.keysPerExtraTire;
  int coins = Count("CO"), chests = Count("c_wooden");
  Clock::SetUtc(info.battlePass->utcValidUntil + 1'000);
  game.LogIn();
  EXPECT_TRUE(Belongings::FindHero(Inventory(), "h_kangaroo") && Belongings::FindHero(Inventory(), "h_dragon"));
  EXPECT_TRUE(Belongings::FindHero(Inventory(), "h_grumpy_cat"));
  // The coin tiers add up to 7,250, without those of the free tier that was marked as claimed
  // above.
  EXPECT_EQ(Count("CO"), coins + 500 + 1'200 + 250 + 800 + 1'000 + 1'500 + 2'000)
      << "but the first tier's had been claimed";
  EXPECT_GE(Count("c_wooden"), chests + 8);
  EXPECT_EQ(Count("KE"), 0);
  // Info() is called afresh here, because `info` was bound before the login that changed the
  // season.
  EXPECT_FALSE(Info().battlePass->isPremium);
  EXPECT_NE(Info().battlePass->battlePassId, season.id);
  EXPECT_EQ(Info().battlePass->claimedFreeIdx, -1);
  // Reads the list from the latest login data; a missing variable counts as an empty list, which
  // is what the second login should leave.
  auto told = [&] {
    const Text* rewards = game.data->userData->playerInfo->variables.Find(PlayerInfo::kSeasonRewards);
    return rewards ? FromJson<LocalUser::Items>(*rewards) : LocalUser::Items();
  };
  int toldCoins = 0;
  for (const auto& item : told()) {
    EXPECT_NE(item->itemClass, "chest") << "the game opens it by itself";
    if (item->id == "CO") toldCoins += item->amount;
  }
  int before = Count("CO");
  // The list has to account for the whole gain in coins, no more and no less.
  EXPECT_EQ(toldCoins, before - coins);
  game.LogIn();
  EXPECT_EQ(Count("CO"), before);
  EXPECT_TRUE(told().IsEmpty()) << "once";
}

// The player logs in 400 days ahead, uses up the daily things there and then returns to the right
// time. Marks left in the future must be drawn back, or he would wait more than a year for his
// next gift, refill or wheel.
TEST_F(EconomyTest, AClockThatWasAheadHoldsNothingUp) {
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  int64_t now = Clock::UtcMs();
  Inventory().currency["KE"] = 30;
  Info().battlePass->isPremium = true;
  // Looks up the store id at each call, so that after a login it asks for the gift of the
  // storefront then on show.
  auto claimGift = [&] {
    return game.ErrorOf(PurchaseItemRequest{.storeShelf = "DAILY_ITEMS",
                                            .storeId = game.data->shopStorefront->dailyItems->item.First()->storeId});
  };
  LogInAfter(400 * kDay);
  Info().keyTokens = 0;
  game.Get(RefillKeyTokensRequest());
  EXPECT_EQ(claimGift(), 0);
  game.Get(PurchaseWheelspinRequest{.token = Token::AD});
  // Days are counted as whole days of UTC time, so this marks the day before the advanced one as
  // rewarded.
  Info().lastDailyLeaderboardReward = int(Clock::UtcMs() / kDay) - 1;

  Clock::SetUtc(now);
  game.LogIn();
  const Shared<UserDataModel>& data = game.data->userData;
  const PlayerInfo& info = *data->playerInfo;
  EXPECT_LE(info.lastKeyTokenRechargeUtc, Clock::UtcMs());
  EXPECT_EQ(game.data->shopStorefront->dailyItems->validUntil, EndOfDay(now));
  EXPECT_EQ(data->wheelspin->utcValidUntil, EndOfDay(now));
  EXPECT_EQ(data->wheelspin->resultIndex, 0);
  EXPECT_LT(info.lastDailyLeaderboardReward, now / kDay);
  EXPECT_TRUE(data->latestPurchases.IsEmpty());
  for (const auto& pack : game.data->shopStorefront->specialPacks) EXPECT_LE(pack->validUntil, now + 3 * kDay);
  EXPECT_EQ(claimGift(), 0);
  EXPECT_EQ(game.ErrorOf(RefillKeyTokensRequest()), 0);
  // The jump had ended the season, yet its 30 keys and the premium pass are there again. Free
  // tiers 0 and 1, which 30 keys reach, stay claimed, since they were paid at the jump.
  EXPECT_EQ(Count("KE"), 30) << "the season goes on";
  EXPECT_TRUE(info.battlePass->isPremium);
  EXPECT_EQ(info.battlePass->claimedFreeIdx, 1) << "as what was reached has been given";
}

// As when it is set right over the network.
TEST_F(EconomyTest, AClockThatIsSetBackGivesNothingTwice) {
  const int64_t midnight = EndOfDay(Clock::UtcMs());
  Clock::SetUtc(midnight - 60'000);
  game.Get(PostLeaderboardScoreRequest{.type = "global:daily", .name = "main", .entityId = game.Id(), .score = 9});
  // The version is the number of the day that the score belongs to: if midnight begins day 20,000,
  // the score was posted on day 19,999.
  const ClaimDailyLeaderboardRewardRequest claim{.version = int(midnight / kDay) - 1};
  int claims = 0, gifts = 0, refills = 0;
  // The clock passes midnight, slips back by one second and passes it again. Unlike the 400 days
  // above, so small a step back must not open the day anew, so each kind of claim succeeds once in
  // three rounds.
  for (int64_t utc : {midnight + 500, midnight - 500, midnight + 1'500}) {
    Clock::SetUtc(utc);
    game.LogIn();
    claims += game.ErrorOf(claim) == 0;
    gifts +=
        game.ErrorOf(PurchaseItemRequest{.storeShelf = "DAILY_ITEMS",
                                         .storeId = game.data->shopStorefront->dailyItems->item.First()->storeId}) == 0;
    refills += game.ErrorOf(RefillKeyTokensRequest()) == 0;
  }
  EXPECT_EQ(claims, 1);
  EXPECT_EQ(gifts, 1);
  EXPECT_EQ(refills, 1);
}

TEST_F(EconomyTest, DropsGiveBothEndsOfTheirRanges) {
  const List<DropBucket> buckets = {{.quantity = {1, 2}, .drops = {{.id = "CO", .amount = {1, 2}}}}};
  Set<int> draws;
  // One draw gives 1 or 2, and two draws are added up to 2, 3 or 4, so the possible amounts are 1,
  // 2, 3 and 4. The rarest, 4, needs two draws of 2 each; were both ends equally likely, that is
  // one case in eight, and 200 rounds practically can't miss it.
  for (int i = 0; i < 200; ++i) draws.Add(Draw(backend->rules, Inventory(), buckets).First()->amount);
  EXPECT_EQ(draws.Count(), 4) << "one or two of one or two";
}

TEST_F(EconomyTest, CardsAreForHeroesWhoCanStillGainLevels) {
  // Fifty draws at once make it very unlikely that a card which may be drawn stays away by chance.
  const List<DropBucket> commons = {{.source = "common_cards", .quantity = {50, 50}}};
  auto cards = [&] {
    Set<Text> ids;
    for (const auto& item : Draw(backend->rules, Inventory(), commons)) ids.Add(item->id);
    return ids;
  };
  Belongings::Give(Inventory(), {"h_bulldog", 10});
  // Nine copies make level 8, so the panda still has one level to gain, whereas the bulldog with
  // ten has none. The penguin isn't owned at all, and his cards count as useful too.
  Belongings::Give(Inventory(), {"h_panda", 9});
  EXPECT_TRUE(cards().Contains("card_panda") && cards().Contains("card_penguin") && !cards().Contains("card_bulldog"));
  for (const char* hero : {"h_panda", "h_penguin"}) Belongings::Give(Inventory(), {hero, 10});
  // Once all three common heroes are at the top, the draw falls back to the cards of all three
  // instead of giving nothing.
  EXPECT_EQ(cards().Count(), 3) << "no chest is empty";
  // A new day makes a new set of deals, chosen with the inventory as it is now.
  LogInAfter(kDay);
  for (const auto& deal : game.data->shopStorefront->dailyItems->item)
    EXPECT_FALSE(IsUseless(Inventory(), deal->id)) << deal->id.Str();
  EXPECT_EQ(game.data->shopStorefront->dailyItems->item.Count(), 5);
}

// Walks up the trophies in steps of 50 and asserts that a band covers each of them and that a loss
// never gets cheaper on the way up.
TEST_F(EconomyTest, ADefeatCostsNoLessTheHigherOneStands) {
  float before = 0;
  for (int trophies = 0; trophies < 6'000; trophies += 50) {
    auto band = backend->rules.progress.trophyMultipliers.Find(
        [&](const auto& each) { return each.targetTrophies.InRange(trophies); });
    ASSERT_TRUE(band) << trophies;
    const float cost = Extensions::Multiply(*band, RewardGrade::Loser, trophies, 1);
    // std::exchange hands back the previous cost and stores this one, so each step is compared
    // with the one below it; equal costs are fine.
    EXPECT_GE(cost, std::exchange(before, cost)) << trophies;
  }
}

// Items that the wardrobe and the collection count, but that nothing gives.
TEST_F(EconomyTest, EverythingCanBeHad) {
  const Rules& rules = backend->rules;
  Set<Text> given;
  auto takeAll = [&](const List<DropBucket>& buckets) {
    for (const DropBucket& bucket : buckets) {
      // A bucket may name a shared source, and then that list counts; otherwise its own drops do.
      const List<DropItem>* source = rules.dropSources.Find(bucket.source);
      for (const DropItem& drop : source ? *source : bucket.drops) given.Add(drop.id);
    }
  };
  for (const Text& chest : GD::IDs::CHEST_IDS) takeAll(rules.About<ChestCustomData>(chest)->buckets);
  takeAll(rules.Title<List<DropBucket>>(GD::TitleDataKey::SHOP_DAILY_ITEMS));
  for (const auto& generator : rules.Title<SpecialOffers>(GD::TitleDataKey::SPECIAL_OFFERS).generators)
    takeAll(generator.buckets);
  // A wheel slot holds a single bucket, wrapped in a list here to fit takeAll.
  for (const auto& slot : rules.Title<WheelspinPreset>(GD::TitleDataKey::WHEELSPIN).slots) takeAll({*slot->slot});
  for (const BattlePass& season : rules.seasons)
    for (const BattlePassTire& tire : season.tires) given.Add(tire.free.id), given.Add(tire.premium.id);
  for (const auto& step : rules.trophyRoad.items) given.Add(step->id);
  for (const auto& item : rules.progress.initialInventory) given.Add(item->id);
  // Checked both ways: what the catalog holds must be obtainable somewhere, boosters aside, and
  // what is given must be a known item or have an id without an item class.
  for (const Shared<CatalogItem>& item : rules.catalog)
    EXPECT_TRUE(given.Contains(item->id) || item->itemClass == GD::ItemClass::BOOSTER) << item->id.Str();
  for (const Text& id : given)
    EXPECT_TRUE(rules.IsItem(id) || GD::ItemClass::ExtractFromId(id).IsEmpty()) << id.Str() << " is nothing";
}

TEST_F(EconomyTest, BelievesNoMoreThanAMatchCanGive) {
  const Rules& rules = backend->rules;
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  // The values are far above the limits, and INT32_MAX would also show an overflow if it were
  // added before being cut down.
  auto granted = game.Get(GrantMatchRewardRequest{
      .heroId = "h_panda", .trophies = INT32_MAX, .rewardKeys = 90, .rewardCoins = 9'000, .rewardGems = 9'000});
  EXPECT_EQ(granted.trophies, rules.matchTrophies.max);
  EXPECT_EQ(granted.currency["CO"], 100 + rules.matchCoins.max);
  EXPECT_EQ(granted.currency["GE"], 30 + rules.matchGems.max);
  EXPECT_EQ(granted.currency["KE"], rules.matchKeys.max);
  EXPECT_TRUE(MinMaxInt(45, 100).InRange(rules.matchCoins.max)) << "a race's winner gets 45";
  // 5 * 1.3 = 6.5, which takes a limit of at least 7 to let through.
  EXPECT_LE(rules.matchTrophies.min, -7) << "5, of which a champion loses 1.3 times as many";
  // The first match is topped up to these.
  EXPECT_GE(rules.matchTrophies.max, rules.trophyRoad.items.First()->requiredTrophies);
  EXPECT_GE(rules.matchKeys.max, rules.seasons.First().tires.First().keys / 2);

  auto doubled = game.Get(DoubleMatchRewardRequest{.reward = {Shared<TheoreticalItem>::Make("CO", 9'000)}});
  // Doubling has a lower ceiling of its own: the match paid at least 45 coins, as its range above
  // shows, but no more than 40 are doubled.
  EXPECT_EQ(doubled.reward.First()->amount, 40);
}

// A boost is worth 30 keys and is taken only if that reaches the next tier. One key short of the
// last tier it is; 31 short of the extra tier it isn't, 30 short it is, and on the extra tier
// itself it is refused.
TEST_F(EconomyTest, BoostsOnlyToTheNextTier) {
  const BattlePass& season = backend->rules.seasons.First();
  int last = season.tires.Last().keys, extra = last + season.keysPerExtraTire;
  // The first element spells out std::pair, from which the type of the braced ones follows.
  for (auto [keys, isTaken] : {std::pair(last - 1, true), {extra - 31, false}, {extra - 30, true}, {extra, false}}) {
    Inventory().currency["KE"] = keys;
    EXPECT_EQ(game.ErrorOf(BoostBattlePassRequest()) == 0, isTaken) << keys;
  }
}

TEST_F(EconomyTest, KeepsTheBonusOfEachChest) {
  // Both chests are opened before either bonus is claimed, so the second must not overwrite the
  // first, and both must outlast the restart.
  Give("c_cardboard", 1), Give("c_golden", 1);
  auto first = game.Get(OpenChestRequest{.chestId = "c_cardboard"}).bonusItems;
  auto second = game.Get(OpenChestRequest{.chestId = "c_golden"}).bonusItems;
  EXPECT_EQ(game.ErrorOf(ClaimBonusRequest{.bonusItems = {Shared<TheoreticalItem>::Make("CO", 9'999)}}),
            int(ErrorCode::Forbidden));
  Restart();
  for (const LocalUser::Items& bonus : {first, second}) {
    int before = Count(bonus.First()->id);
    // Compared as JSON because the lists hold shared pointers, and it is the contents that must
    // match.
    EXPECT_EQ(ToJson(game.Get(ClaimBonusRequest{.bonusItems = bonus}).claimedItems), ToJson(bonus));
    EXPECT_EQ(Count(bonus.First()->id), before + bonus.First()->amount);
  }
}

TEST_F(EconomyTest, AMissionGivesNoMoreThanItsKindCan) {
  auto item = [](const char* id, int amount) { return Shared<TheoreticalItem>::Make(id, amount); };
  for (const char* tracker : {"add_x_friends", "play_x_matches", "no_such_mission", ""}) {
    SCOPED_TRACE(tracker);
    int gems = Count("GE"), coins = Count("CO");
    // The list mixes amounts far too high, a negative one, a hero, a malformed id and a null. The
    // two coin entries share one limit: add_x_friends gives 50 in all, the other trackers no
    // coins.
    Claim(tracker, {item("GE", 1'000'000'000), item("CO", 9'999), item("CO", 9'999), item("CO", -9), item("h_wolf", 1),
                    item("h_../../x", 1), nullptr});
    EXPECT_EQ(Count("GE"), gems);
    // The string_view makes this a comparison of text; two const char* would compare addresses.
    EXPECT_EQ(Count("CO"), coins + (tracker == std::string_view("add_x_friends") ? 50 : 0));
  }
  EXPECT_EQ(Claim("play_x_matches", {item("KE", 30)}).First()->amount, 30) << "as the week's gives";
  EXPECT_TRUE(Inventory().heroes.IsEmpty());
}

TEST_F(EconomyTest, WinningsCantBeInventedByTheHundred) {
  // The limit on claims is tested with a shared backend.
  Restart({.isShared = true});
  auto item = Shared<TheoreticalItem>::Make("KE", 5);
  const std::function<int()> claims[] = {
      [&] { return game.ErrorOf(GrantMatchRewardRequest{.rewardCoins = 1}); },
      [&] { return game.ErrorOf(ClaimMissionRewardRequest{.trackerId = "play_x_matches", .rewards = {item}}); }};
  for (const auto& claim : claims) {
    // The bound of 200 ends the loop even if no claim is ever refused. The second kind of claim
    // gets its full 20 after the first has used up its own, so the two are counted apart.
    int believed = 0;
    while (believed < 200 && claim() == 0) ++believed;
    EXPECT_EQ(believed, 20) << "after an outage they come in a bunch";
    EXPECT_EQ(claim(), int(ErrorCode::TooManyRequests)) << "an honest game asks again";
    // A little over a minute restores one claim, not the whole bunch: the next succeeds and the
    // one after it is refused.
    Clock::SetUtc(Clock::UtcMs() + 61'000);
    EXPECT_EQ(claim(), 0);
    EXPECT_NE(claim(), 0);
  }
}

TEST_F(EconomyTest, AHeroWhoIsOwnedGainsLevels) {
  // Goes on with the same hero: unlocked at level 0, then level 1, and then INT32_MAX more copies,
  // which must stop at level 9 without overflowing.
  for (auto [amount, level] : {std::pair(1, 0), {1, 1}, {INT32_MAX, 9}}) {
    Give("h_wolf", amount);
    EXPECT_EQ(Inventory().heroes.Last()->lvl, level);
  }
}

TEST_F(EconomyTest, ItemsExpireAndAreReportedOnce) {
  int64_t soon = Clock::UtcMs() + 60'000;
  Give("s_cape", 1, soon), Give("s_skirt", 1, soon);
  // One skin is given for good first and for a time second, the other the other way round; in
  // either order the lasting one wins and nothing is reported as expired.
  Give("s_necktie", 1), Give("s_necktie", 1, soon);
  Give("s_backpack", 1, soon), Give("s_backpack", 1);
  LogInAfter(61'000);
  auto expired = game.data->userInventory->expiredItems;
  ASSERT_EQ(expired.Count(), 2);
  EXPECT_EQ(expired[0]->id, "s_cape");
  EXPECT_NE(expired[0]->instanceId, expired[1]->instanceId);
  EXPECT_EQ(game.data->userInventory->skins.Count(), 2) << "what he has for good stays";
  game.LogIn();
  EXPECT_TRUE(game.data->userInventory->expiredItems.IsEmpty());
}

TEST_F(EconomyTest, TheWheelPaysEachSlotOnceADay) {
  // The results of the day are already in the login data, so the test can tell each prize and
  // price before it spins.
  Shared<WheelspinDrop> wheel = game.data->userData->wheelspin;
  ASSERT_TRUE(wheel->enabled);
  ASSERT_EQ(wheel->slots.Count(), 8);
  std::set<int> won;
  Inventory().currency["GE"] = 1'000;
  for (int turn = 0; turn < 8; ++turn) {
    const WheelspinResult& result = *wheel->results[turn];
    const TheoreticalItem& prize = *wheel->slots[result.slot];
    // `gems` is the balance once the price is paid. If the prize is gems too, it is also the base
    // to add them to: from 1,000 with a price of 10 and a prize of 5, 990 and then 995.
    int gems = Count("GE") - result.gems, had = prize.id == "GE" ? gems : Count(prize.id);
    auto spun = game.Get(PurchaseWheelspinRequest{.token = Token::GE});
    // resultSlot is the index into the results, so it equals the turn; the slot on the wheel is
    // result.slot.
    EXPECT_EQ(spun.resultSlot, turn);
    EXPECT_EQ(spun.playerWheelspin->resultIndex, turn + 1);
    EXPECT_EQ(Count(prize.id), had + prize.amount);
    EXPECT_TRUE(prize.id == "GE" || Count("GE") == gems);
    won.insert(result.slot);
  }
  // Eight turns with eight different slots mean that none came up twice; a ninth spin is refused.
  EXPECT_EQ(won.size(), 8u);
  EXPECT_EQ(game.ErrorOf(PurchaseWheelspinRequest()), int(ErrorCode::Forbidden));

  // wheelUntil and turn tell which wheel and which turn the player was looking at. The backend
  // refuses a spin if either has moved on, so he never pays a price that he hasn't seen.
  PurchaseWheelspinRequest spin{.token = Token::GE, .wheelUntil = wheel->utcValidUntil};
  LogInAfter(kDay);
  EXPECT_EQ(game.ErrorOf(spin), int(ErrorCode::Forbidden)) << "it was yesterday's wheel that he had seen";
  spin.wheelUntil = game.data->userData->wheelspin->utcValidUntil;
  spin.turn = 0;
  EXPECT_EQ(game.Get(spin).resultSlot, 0);
  EXPECT_EQ(game.ErrorOf(spin), int(ErrorCode::Forbidden)) << "the next turn has another price";
  Inventory().currency["GE"] = 0;
  EXPECT_EQ(game.ErrorOf(PurchaseWheelspinRequest{.token = Token::GE}), int(ErrorCode::Forbidden));
  // A refused spin doesn't use up the turn: the advert gets result 1, the one that the empty purse
  // couldn't pay for.
  EXPECT_EQ(game.Get(PurchaseWheelspinRequest{.token = Token::AD}).resultSlot, 1);
}

TEST_F(EconomyTest, OffersAPackOfEachLayout) {
  auto packs = game.data->shopStorefront->specialPacks;
  List<Text> layouts;
  for (const auto& pack : packs) {
    layouts.Add(pack->item->layoutId);
    for (const auto& item : pack->item->items)
      EXPECT_TRUE(backend->rules.IsItem(item->id) && !item->itemClass.IsEmpty()) << item->id.Str();
  }
  // Compares the order as well: one pack for each layout, in the order of the ids.
  ASSERT_EQ(layouts, GD::IDs::BOUNDLE_LAYOUT_IDS);

  Text hero = packs.First()->item->items.First()->id;
  int price = int(packs.First()->item->price);
  PurchaseItemRequest purchase{.storeShelf = "SPECIAL_PACK", .storeId = packs.First()->item->storeId};
  EXPECT_EQ(game.ErrorOf(purchase), int(ErrorCode::Forbidden)) << "30 gems";
  Inventory().currency["GE"] = price + 5;  // until a refusal
  // `goods` is what the player saw in the pack. If it differs from what the pack holds now, the
  // sale is refused even though he has the gems.
  purchase.goods = {Shared<TheoreticalItem>::Make("h_shark", 1)};
  EXPECT_EQ(game.ErrorOf(purchase), int(ErrorCode::Forbidden)) << "it was another offer that he had seen";
  purchase.goods = packs.First()->item->items;
  // Set again, because a balance written by hand doesn't outlast the refusal just above.
  Inventory().currency["GE"] = price + 5;
  EXPECT_EQ(game.Get(purchase).claimedItems.Count(), 3);
  EXPECT_TRUE(Belongings::FindHero(Inventory(), hero));
  EXPECT_EQ(Count("GE"), 5);
  EXPECT_EQ(game.ErrorOf(purchase), int(ErrorCode::Forbidden)) << "once";

  LogInAfter(3 * kDay);
  EXPECT_NE(game.data->shopStorefront->specialPacks.Last()->item->items.First()->id, hero)
      << "the next offer has one that he lacks";
}

TEST_F(EconomyTest, NothingIsSoldTwice) {
  Inventory().currency = {{"GE", 9'000}, {"CO", 9'000}};
  // Keeps hold of the first storefront, as the logins in the loop below replace game.data.
  auto shop = game.data->shopStorefront;
  for (const auto& item : shop->dailyItems->item) {
    // Skins and emotes are owned or not, so a second one would be worthless; other daily items can
    // be bought again and are passed over.
    if (item->itemClass != "skin" && item->itemClass != "emote") continue;
    Give(item->id, 1);
    EXPECT_EQ(game.ErrorOf(PurchaseItemRequest{.storeShelf = "DAILY_ITEMS", .storeId = item->storeId}), 403);
  }
  for (const auto& pack : shop->specialPacks) {
    const Text& id = pack->item->items.First()->id;
    // A chest can be owned many times over, so having one doesn't rule out its pack.
    if (id == "c_steel") continue;
    Give(id, 1);
    EXPECT_EQ(game.ErrorOf(PurchaseItemRequest{.storeShelf = "SPECIAL_PACK", .storeId = pack->item->storeId}), 403);
    game.LogIn();
    for (const auto& other : game.data->shopStorefront->specialPacks)
      EXPECT_FALSE(Belongings::HasOneOf(Inventory(), other->item->items)) << "another one has taken its place";
  }
  EXPECT_EQ(game.data->shopStorefront->specialPacks.Count(), shop->specialPacks.Count());
  // Neither balance has moved from 9,000 + 9,000, so no refusal has cost anything.
  EXPECT_EQ(Count("GE") + Count("CO"), 18'000);
}

}  // namespace
}  // namespace game::tessel
