/*
 * Checks that the data shipped with the game agrees with itself and with the ids compiled into GD.
 * The fixture loads the catalogue rows and the title data, then hands the rows to SharedCatalog,
 * so that a test can look up there whatever id another table names. JSON goes through a strict
 * reader that turns each reported problem into a test failure. The last test plays a simulated
 * career on the same tables and bounds the number of upgrades that come out of it, which relies on
 * the orderings that the earlier tests demand.
 */
#include "models/ShippedData.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/Breakdown.h"
#include "models/BattlePass.h"
#include "models/OwnedItems.h"
#include "models/ShopStorefront.h"
#include "models/TitleSettings.h"
#include "online/data/ServerSettings.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "support/TestWorld.h"

namespace game {
namespace {

// Tells of members that a record doesn't have, which reading alone would pass over.
struct Strict : JsonReader::Content {
  void Resolve(const Type&, void*, const Value&) override {}
  void OnProblem(const std::string& text) override { ADD_FAILURE() << text; }
};

// An absent text is noted with EXPECT, because ASSERT can't leave a function that returns a value.
// The record starts value-initialised, so a member that the JSON doesn't name keeps its default
// and is no failure here.
template <class T>
T Read(const Text& json) {
  EXPECT_FALSE(json.IsAbsent());
  T value{};
  Strict strict;
  JsonReader(&strict).ReadValue(TypeOf<T>(), &value, ParseJson(json));
  return value;
}

// Construction runs in order: the TestWorld base, then both tables, then the constructor body,
// which needs the rows already loaded. A test that calls SharedCatalog::Destroy therefore still
// has its own rows in catalog.
struct ShippedDataTest : TestWorld {
  List<Shared<CatalogItem>> catalog = ShippedData::Catalog();
  Map<Text, Text> titleData = ShippedData::TitleData();
  ShippedDataTest() { SharedCatalog::Update(catalog); }

  // The key has to be one of GD::TitleDataKey. A key that titleData lacks shows up as the failed
  // expectation on an absent text in Read.
  template <class T>
  T Title(std::string_view key) {
    return Read<T>(titleData.Get(Text(key)));
  }
  // A currency passes by its class alone, without a look at the catalogue. Another id needs
  // properties there under the class that its own text yields.
  static bool IsKnown(const Text& id) {
    Text itemClass = GD::ItemClass::ExtractFromId(id);
    return itemClass == GD::ItemClass::CURRENCY || SharedCatalog::GetProperties(id, itemClass);
  }
};

// Compares in both directions: the first loop finds items that the catalogue has beyond the id
// list, the second finds ids without an item. The ASSERT keeps the name check from following a
// missing item. It leaves this function only, so the calling test still goes on to the next kind.
template <class TProperties>
void ExpectAll(const Map<Text, Shared<TProperties>>& items, const List<Text>& ids) {
  for (const auto& [id, item] : items) EXPECT_TRUE(ids.Contains(id)) << id.Str() << " is missing in GD.cpp";
  for (const Text& id : ids) {
    ASSERT_TRUE(items.Contains(id)) << id.Str() << " is missing in content/Catalogue";
    EXPECT_FALSE(items[id]->displayName.IsEmpty()) << id.Str() << " has no name";
  }
}

TEST_F(ShippedDataTest, CatalogueHasEveryKnownItem) {
  ExpectAll(*SharedCatalog::Heroes, GD::IDs::HERO_IDS);
  ExpectAll(*SharedCatalog::Cards, GD::IDs::CARD_IDS);
  ExpectAll(*SharedCatalog::Chests, GD::IDs::CHEST_IDS);
  ExpectAll(*SharedCatalog::Boosters, GD::IDs::BOOSTER_IDS);
  ExpectAll(*SharedCatalog::Emotes, GD::IDs::EMOTE_IDS);
  ExpectAll(*SharedCatalog::Skins, GD::IDs::SKIN_IDS());

  // The class stored in a row must be the one that its id yields, since lookups elsewhere start
  // from the id. The class then picks the record for the custom data. Whatever is neither hero,
  // chest nor booster is read as SkinCustomData, so a row of such a class with a member foreign to
  // that record fails.
  for (const Shared<CatalogItem>& row : catalog) {
    SCOPED_TRACE(row->id.Str());
    EXPECT_EQ(row->itemClass, GD::ItemClass::ExtractFromId(row->id));
    if (row->itemClass == GD::ItemClass::HERO)
      Read<HeroCustomData>(row->customData);
    else if (row->itemClass == GD::ItemClass::CHEST)
      Read<ChestCustomData>(row->customData);
    else if (row->itemClass == GD::ItemClass::BOOSTER)
      Read<BoosterCustomData>(row->customData);
    else
      Read<SkinCustomData>(row->customData);
  }
}

// Of two heroes of one level, neither needs many more hits than the other.
TEST_F(ShippedDataTest, HeroesAreAMatchForEachOther) {
  // Gathers the ids of the powers at level 0; insert tells through its second value whether
  // another hero already had the same one.
  std::set<std::string> powers;
  // A speed that isn't listed here makes at() throw, which fails the test as well.
  const std::map<Speed, float> walkSpeeds = {
      {Speed::Slow, 14}, {Speed::Medium, 15}, {Speed::Fast, 16}, {Speed::VeryFast, 17}};
  for (const auto& [id, hero] : *SharedCatalog::Heroes) {
    SCOPED_TRACE(id.Str());
    const HeroCustomData& data = *hero->customData;
    EXPECT_EQ(data.config->walkSpeed, walkSpeeds.at(data.stats.speed)) << "his card says something else";
    // The loop below indexes levels 0 to 9, so both lists must have their ten entries before it
    // starts.
    ASSERT_EQ(data.stats.damage.Count(), 10);
    ASSERT_EQ(data.stats.hitpoints.Count(), 10);
    for (int level = 0; level < 10; ++level) {
      // Strength is damage times hitpoints, scaled by walk speed against 15. The norm is 20 * 300
      // = 6000 at level 0 and grows with the square of 1 + 0.05 per level, to 12615 at level 9.
      // With 20 damage, 300 hitpoints and speed 17, a hero has 6800, a ratio of 1.13, which fails.
      // The message then proposes 300 * 6000 / 6800, about 265 hitpoints.
      float strength = float(data.stats.damage[level] * data.stats.hitpoints[level]) * data.config->walkSpeed / 15;
      float usual = 20 * 300 * float(std::pow(1 + 0.05 * level, 2));
      EXPECT_NEAR(strength / usual, 1, 0.1)
          << "At level " << level << " some " << std::round(data.stats.hitpoints[level] * usual / strength)
          << " hitpoints go with his damage and speed.";
      if (level > 0) {
        EXPECT_GT(data.stats.damage[level], data.stats.damage[level - 1]);
        EXPECT_GT(data.stats.hitpoints[level], data.stats.hitpoints[level - 1]);
      }
    }
    // One price for each upgrade: Career::Upgrade reads coins and cards at the current level, up
    // to MAX_HERO_LVL - 1.
    EXPECT_EQ(data.requirements.coins.Count(), GD::CONST::MAX_HERO_LVL);
    EXPECT_EQ(data.requirements.cards.Count(), GD::CONST::MAX_HERO_LVL);
    EXPECT_EQ(data.config->heroId, id);
    EXPECT_EQ((*SharedCatalog::Cards)[GD::CardOfHero(id)]->Rarity(), hero->Rarity());
    // Checked with ASSERT because the next lines dereference the result.
    ASSERT_TRUE(SuperpowerConfig::Get(id, 0));
    EXPECT_TRUE(powers.insert(SuperpowerConfig::Get(id, 0)->id.Str()).second) << "a power of his own";
    EXPECT_EQ(SuperpowerConfig::Get(id, 9)->id, SuperpowerConfig::Get(id, 0)->id);
  }
  // The rarities have to be read before Destroy, as they are what the lookups without a catalogue
  // are compared with.
  std::map<std::string, Rarity> fetched;
  for (int i = 0; i < 17; ++i)  // nothing is known of later ones without the catalogue
    fetched[GD::IDs::HERO_IDS[i].Str()] = SharedCatalog::GetRarity(GD::IDs::HERO_IDS[i]);
  SharedCatalog::Destroy();
  for (auto& [id, rarity] : fetched) {
    ExpectLine("not fetched");
    EXPECT_EQ(SharedCatalog::GetRarity(id), rarity) << id;
  }
}

TEST_F(ShippedDataTest, TrophyRoadOpensEverythingInTurn) {
  auto road = Title<TrophyRoad>(GD::TitleDataKey::TROPHY_ROAD);
  EXPECT_GE(road.items.Count(), 30);
  // Items whose id has no class are gates to features, not goods. They are collected here with
  // their trophies; the others must be known items.
  std::map<std::string, int> gates;
  for (int i = 0; i < road.items.Count(); ++i) {
    // Strictly rising, because claiming stops at the first item whose trophies aren't reached. A
    // lower one behind it would be held back.
    if (i > 0) EXPECT_GT(road.items[i]->requiredTrophies, road.items[i - 1]->requiredTrophies);
    if (GD::ItemClass::ExtractFromId(road.items[i]->id).IsAbsent())
      gates[road.items[i]->id.Str()] = road.items[i]->requiredTrophies;
    else
      EXPECT_TRUE(IsKnown(road.items[i]->id));
  }
  // Comparing whole maps catches a gate that moved, one that vanished and one that was added.
  EXPECT_EQ(gates, (std::map<std::string, int>{{"ability_double_jump", 330},
                                               {"ability_jump_kick", 190},
                                               {"ability_power_punch", 35},
                                               {"ability_revive_teammates", 95},
                                               {"game_event_chicken", 20},
                                               {"game_event_crown", 115},
                                               {"game_event_football", 80},
                                               {"game_event_race", 220},
                                               {"unlockable_missions", 50}}))
      << "One that moves up closes for those who have passed it.";
  // Five ranks, counted from 0: the first item lies in rank 0 and the last one in rank 4.
  EXPECT_EQ(road.RankIndexes.Count(), 5);
  EXPECT_EQ(road.GetCurrentRank(1), 0);
  EXPECT_EQ(road.GetCurrentRank(road.items.Count()), 4);
}

TEST_F(ShippedDataTest, SeasonsFollowEachOther) {
  auto seasons = Title<List<BattlePass>>(GD::TitleDataKey::BATTLE_PASS_SEASONS);
  auto book = Title<PriceBook>(GD::TitleDataKey::PRICE_BOOK);
  EXPECT_EQ(seasons.Count(), 4);
  // A season may have several time ranges, so those of all seasons go into one list before they
  // are compared.
  List<BattlePassDateRange> ranges;
  for (const BattlePass& season : seasons) {
    EXPECT_TRUE(season.HasExtraTires());
    for (int i = 0; i < season.tires.Count(); ++i) {
      if (i > 0) EXPECT_GT(season.tires[i].keys, season.tires[i - 1].keys);
      EXPECT_TRUE(IsKnown(season.tires[i].free.id));
      EXPECT_TRUE(IsKnown(season.tires[i].premium.id));
    }
    ranges.Append(season.timeRanges);
    float price;
    // The premium pass is priced both in the season and in the price book, and the two must agree.
    EXPECT_TRUE(book.GetPrice(GD::Boosters::PREMIUM_BATTLE_PASS, season.storeCurrency, price, 0));
    EXPECT_EQ(price, season.price);
  }
  // Once sorted by start, each range must begin exactly where the one before it ends. A gap fails
  // just as an overlap does.
  std::ranges::sort(ranges, {}, &BattlePassDateRange::fromUtc);
  for (int i = 1; i < ranges.Count(); ++i) EXPECT_EQ(ranges[i].fromUtc, ranges[i - 1].toUtc);
}

TEST_F(ShippedDataTest, PricesAndDropsNameKnownItems) {
  auto book = Title<PriceBook>(GD::TitleDataKey::PRICE_BOOK);
  for (const auto& entry : book.defaultPrices) EXPECT_TRUE(IsKnown(entry->id));
  float price;
  for (const Text& hero : GD::IDs::HERO_IDS)
    EXPECT_TRUE(book.GetPrice(hero, StoreCurrency::GE, price, 0)) << hero.Str();
  for (const Text& card : GD::IDs::CARD_IDS)
    EXPECT_TRUE(book.GetPrice(card, StoreCurrency::CO, price, 0)) << card.Str();
  for (StoreCurrency currency : {StoreCurrency::CO, StoreCurrency::GE})  // the shop may offer each for either
    for (const List<Text>& ids : {GD::IDs::SKIN_IDS(), GD::IDs::EMOTE_IDS})
      for (const Text& id : ids) EXPECT_TRUE(book.GetPrice(id, currency, price, 0)) << id.Str() << " has no price";

  auto sources = Title<Map<Text, List<DropItem>>>(GD::TitleDataKey::DROP_BUCKET_SOURCES);
  for (const auto& [name, drops] : sources)
    for (const DropItem& drop : drops) EXPECT_TRUE(IsKnown(drop.id)) << name.Str() << " has " << drop.id.Str();
  // The source is named after the rarity in lower case plus the kind, so a legendary skin must be
  // among the drops of "legendary_skins". An item whose rarity changes in the catalogue has to
  // move to the other source as well.
  auto expectAmongDrops = [&](const auto& items, const Text& kind) {
    for (const auto& [id, item] : items) {
      const Text source = Text(EnumText(item->Rarity())).ToLower() + kind;
      EXPECT_TRUE(sources.Get(source).Find([&](const DropItem& drop) { return drop.id == id; }))
          << id.Str() << " is missing in " << source.Str() << " of drop_bucket_sources";
    }
  };
  expectAmongDrops(*SharedCatalog::Skins, "_skins");
  expectAmongDrops(*SharedCatalog::Emotes, "_emotes");
  // A bucket either names a source, which must exist, or brings drops of its own. Career::Give
  // depends on this when it chooses between the two and divides by the sum of their weights.
  for (const auto& [id, chest] : *SharedCatalog::Chests)
    for (const List<DropBucket>& buckets : {chest->customData->buckets, chest->customData->bonus})
      for (const DropBucket& bucket : buckets)
        EXPECT_TRUE(bucket.source.IsAbsent() ? !bucket.drops.IsEmpty() : sources.Contains(bucket.source)) << id.Str();
}

TEST_F(ShippedDataTest, EveryCardComesToTheDailyShopUnlessItsKindNeverDoes) {
  std::map<Rarity, std::set<std::string>> sold;
  for (const DropBucket& bucket : Title<List<DropBucket>>(GD::TitleDataKey::SHOP_DAILY_ITEMS))
    for (const DropItem& drop : bucket.drops) sold[SharedCatalog::GetRarity(drop.id)].insert(drop.id.Str());
  // Has to come before the loop below, where sold[...] adds an empty set for a rarity that isn't
  // there yet and so changes the size.
  EXPECT_EQ(sold.size(), 3u);
  // Works both ways: a legendary card on sale fails, and so does one of another rarity that is
  // never offered.
  for (const auto& [id, card] : *SharedCatalog::Cards)
    EXPECT_EQ(sold[card->Rarity()].contains(id.Str()), card->Rarity() != Rarity::Legendary) << id.Str();
}

TEST_F(ShippedDataTest, SettingsHaveNoStrangers) {
  auto progress = Title<ProgressSettings>(GD::TitleDataKey::SETTINGS_PROGRESS);
  for (const Text& hero : progress.chooseInitialHero) EXPECT_TRUE(IsKnown(hero));
  for (const auto& item : progress.initialInventory) EXPECT_TRUE(IsKnown(item->id));
  auto rooms = Title<RoomSettings>(GD::TitleDataKey::SETTINGS_ROOM);
  for (const Text& mode : rooms.modes) EXPECT_TRUE(GD::Modes::IDs.Contains(mode));
  EXPECT_EQ(Title<LeaderboardSettings>(GD::TitleDataKey::SETTINGS_LEADERBOARDS).dailyTopRewards.Count(), 3);

  auto modes = Title<List<GameModeSettings>>(GD::TitleDataKey::MODE_SETTINGS);
  // The count is also used at the end of the test, where the server needs settings for five of the
  // six modes.
  ASSERT_EQ(modes.Count(), 6);
  for (const GameModeSettings& mode : modes) {
    if (mode.causesToFinish == GameFinishCause::None) continue;  // practice has no end
    EXPECT_GE(mode.MaxDuration, 60);
    EXPECT_LE(mode.MaxDuration, 180);
  }
  for (const SceneSettings& scene : Title<List<SceneSettings>>(GD::TitleDataKey::SCENE_SETTINGS))
    for (const Text& id : scene.supportedModes)
      EXPECT_TRUE(modes.Find([&](const GameModeSettings& mode) { return mode.Id() == id; })) << id.Str();
  EXPECT_EQ(Title<ServerSettings>(GD::TitleDataKey::SERVER_SETTINGS).aiSettings.Count(), modes.Count() - 1)
      << "all but practice, which the arenas bring along";
}

// It would go on without a shop.
TEST(ShippedData, AGameWithADamagedPriceBookEnds) {
  // This world serves to provide a data folder, which becomes the content folder of the second
  // world.
  World home(TestWorld::Settings());
  const std::filesystem::path content = Files::DataFolder();
  std::filesystem::create_directory(content / "TitleData");
  // The JSON breaks off inside the array, so it can't be parsed.
  Files::WriteText(content / "TitleData/price_book.json", R"({ "defaultPrices": [)");
  World world({.content = content, .driven = true});
  // The damaged table must be left out, and the breakdown must name it, so that the reason can be
  // told from other trouble.
  EXPECT_FALSE(ShippedData::TitleData().Contains("price_book"));
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::DamagedGame);
  EXPECT_TRUE(Breakdown::Current->reason.Contains("price_book")) << Breakdown::Current->reason.Str();
}

// A player who wins every other match, claims what he reaches and gets the average out of each chest. Each tenth match
// is that of a new day, with its free box and three missions.
struct Career {
  const TrophyRoad road;
  const BattlePass season;
  const Map<Text, List<DropItem>> sources;
  const Value rewards;
  // Amounts are fractions because chests yield averages. The career starts with one hero, some
  // coins and cards for that hero.
  std::map<Text, double> owned{{"h_panda", 1}, {"CO", 100}, {"card_panda", 10}};
  std::map<Text, int> levels;
  double trophies = 0;
  // Steps and tires are the indices of the next rewards to claim. They never go back, so a reward
  // isn't claimed twice when trophies fall and rise again.
  int steps = 0, tires = 0, upgrades = 0;

  // Adds what a chest yields on average, and opens chests found inside it by recursion. For 2
  // chests with a chance of 0.5, a quantity of 3, a weight of 1 in 4 and amounts from 10 to 20,
  // that is 2 * 0.5 * 3 / 4 * 15 = 11.25. The quantity counts with its minimum, and the bonus
  // buckets are left out, so the estimate is a low one.
  void Give(const Text& id, double amount) {
    if (GD::ItemClass::ExtractFromId(id) != GD::ItemClass::CHEST) {
      owned[id] += amount;
      return;
    }
    for (const DropBucket& bucket : (*SharedCatalog::Chests)[id]->customData->buckets) {
      const List<DropItem>& drops = bucket.source.IsAbsent() ? bucket.drops : sources[bucket.source];
      double weights = 0;
      for (const DropItem& drop : drops) weights += drop.weight;
      for (const DropItem& drop : drops)
        Give(drop.id, amount * bucket.chance * bucket.quantity.min * drop.weight / weights *
                          (drop.amount.min + drop.amount.max) / 2);
    }
  }

  void BeginDay() {
    Give("c_cardboard", 1);
    // Three missions at 8 KE each make 24. They count towards the season with the next match, as
    // claiming happens in Play.
    owned["KE"] += 3 * 8;
  }

  // Rewards come first, then the trophy road, the season and the upgrades, so that each step can
  // use what the earlier ones gave. Type 3 changes the trophies, which don't fall below zero; type
  // 0 gives CO, and the remaining types count as KE.
  void Play(bool wins) {
    for (const Value& reward : *rewards[wins ? "winnerReward" : "loserReward"].AsArray()) {
      double amount = reward["amount"].ToNumber();
      int64_t type = reward["type"].ToInt();
      if (type == 3)
        trophies = std::max(trophies + amount, 0.0);
      else
        owned[type == 0 ? "CO" : "KE"] += amount;
    }
    for (; steps < road.items.Count() && road.items[steps]->requiredTrophies <= trophies; ++steps)
      Give(road.items[steps]->id, road.items[steps]->amount);
    // Keys are compared, not spent. The condition reads them anew each time, so keys won from one
    // tier can open the next at once.
    for (; tires < season.tires.Count() && season.tires[tires].keys <= owned["KE"]; ++tires)
      Give(season.tires[tires].free.id, season.tires[tires].free.amount);
    // Each hero rises by one level per match at most, and those earlier in the list get at the
    // coins first.
    for (const Text& hero : GD::IDs::HERO_IDS) Upgrade(hero);
  }

  void Upgrade(const Text& hero) {
    const ProgressiveUpgradeRequirement& price = (*SharedCatalog::Heroes)[hero]->customData->requirements;
    int& level = levels[hero];
    // The check for the highest level must stand before the prices, which have no entry for it.
    // Half a hero, as averages may yield, can't be upgraded.
    if (owned[hero] < 1 || level == GD::CONST::MAX_HERO_LVL || owned["CO"] < price.coins[level] ||
        owned[GD::CardOfHero(hero)] < price.cards[level])
      return;
    owned["CO"] -= price.coins[level];
    // The level is a reference into the map and rises here, after the coins were taken at the old
    // level. Swapping the two lines would charge the coins of the next one.
    owned[GD::CardOfHero(hero)] -= price.cards[level++];
    ++upgrades;
  }
};

TEST_F(ShippedDataTest, UpgradesComeEveryFewMatches) {
  Career career{Title<TrophyRoad>(GD::TitleDataKey::TROPHY_ROAD),
                Title<List<BattlePass>>(GD::TitleDataKey::BATTLE_PASS_SEASONS)[0],
                Title<Map<Text, List<DropItem>>>(GD::TitleDataKey::DROP_BUCKET_SOURCES),
                ParseJson(titleData[GD::TitleDataKey::MODE_SETTINGS])[0]["rewards"]};
  int match = 0;
  // Each row continues the same career, so the bounds apply to the total so far: 1 or 2 upgrades
  // after 2 matches, 6 to 15 after 30, and 12 to 35 after 100.
  for (auto [matches, least, most] : {std::tuple(2, 1, 2), {30, 6, 15}, {100, 12, 35}}) {
    for (; match < matches; ++match) {
      // Match 0 begins a day too, which gives ten days in 100 matches. Even matches are won, so
      // the career opens with a victory.
      if (match % 10 == 0) career.BeginDay();
      career.Play(match % 2 == 0);
    }
    EXPECT_GE(career.upgrades, least) << matches;
    EXPECT_LE(career.upgrades, most) << matches;
  }
}

}  // namespace
}  // namespace game
