/*
 * Feeds small catalogues to SharedCatalog::Update and reads them back through the catalogue, owned
 * items and superpowers. The catalogue is static state: Update adds or replaces rows, and the
 * later lookups of a test depend on it. Some tests begin with lookups before any Update, so
 * nothing may be left over from the test before. An expected log line is announced before the call
 * that writes it.
 */
#include "engine/base/Json.h"
#include "models/OwnedItems.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct SharedCatalogTest : TestWorld {
  // The class is derived from the id, so an id's prefix decides where the row ends up. The fixed
  // description makes it visible when custom data replaces it.
  static Shared<CatalogItem> Row(Text id, Text customData = {}) {
    auto row = Shared<CatalogItem>::Make();
    row->id = id;
    row->itemClass = GD::ItemClass::ExtractFromId(id);
    row->description = "plain";
    row->customData = std::move(customData);
    return row;
  }
};

TEST_F(SharedCatalogTest, KeepsWhatItHasAndReplacesWhatIsNew) {
  ExpectLine("Error, catalog is null");
  SharedCatalog::Update({});
  EXPECT_FALSE(*SharedCatalog::IsFetched);

  // Two of the three rows are heroes; the currency must not count among them, and a hero without
  // custom data must still be kept.
  SharedCatalog::Update({Row("h_wolf", R"({"localizedDescriptionKey": "Howls"})"), Row("CO"), Row("h_panda")});
  EXPECT_TRUE(*SharedCatalog::IsFetched);
  EXPECT_EQ(SharedCatalog::Heroes->Count(), 2);
  EXPECT_EQ((*SharedCatalog::Heroes)["h_wolf"]->description, "Howls");

  // A second update leaves out h_wolf, which has to stay. For h_panda, members missing from the
  // JSON keep their defaults, but a nested critChance is built anew: giving just its max leaves
  // min at 0.
  SharedCatalog::Update({Row("h_panda", R"({"stats": {"rarity": "Epic"}, "config": {"critChance": {"max": 1}}})")});
  auto panda = (*SharedCatalog::Heroes)["h_panda"];
  EXPECT_EQ(panda->Rarity(), Rarity::Epic);
  EXPECT_EQ(panda->customData->stats.damage.Count(), 10);
  EXPECT_EQ(panda->customData->config->walkSpeed, 15);
  EXPECT_EQ(panda->customData->config->critChance.min, 0) << "a new one, not the hero's usual one";
  EXPECT_TRUE(SharedCatalog::Heroes->Contains("h_wolf"));

  SharedCatalog::Destroy();
  EXPECT_FALSE(*SharedCatalog::IsFetched);
  EXPECT_TRUE(SharedCatalog::Heroes->IsEmpty());
}

TEST_F(SharedCatalogTest, BadRowCostsOnlyItself) {
  ExpectLine("h_wolf");
  ExpectLine("empty row");
  // One row holds broken JSON and one is null. Both are logged and skipped, and the row after them
  // still has to arrive.
  SharedCatalog::Update({Row("h_wolf", "{"), nullptr, Row("e_nerd_face", R"({"rarity": "Rare"})")});
  EXPECT_TRUE(*SharedCatalog::IsFetched);
  EXPECT_TRUE(SharedCatalog::Heroes->IsEmpty());
  EXPECT_EQ(SharedCatalog::GetRarity("e_nerd_face"), Rarity::Rare);
}

TEST_F(SharedCatalogTest, Rarities) {
  EXPECT_EQ(SharedCatalog::GetRarity(nullptr), Rarity::None);
  struct {
    const char* id;
    Rarity before, after;
  } cases[] = {{"card_wolf", Rarity::Legendary, Rarity::Rare},
               {"h_panda", Rarity::Common, Rarity::Common},
               {"e_nerd_face", Rarity::None, Rarity::None},
               {"c_golden", Rarity::None, Rarity::None}};
  // Before the first update each lookup logs a line and falls back on a built-in answer, which may
  // differ from the catalogue's: card_wolf goes from Legendary to Rare.
  for (auto& [id, before, after] : cases) {
    ExpectLine("Shared catalog is not fetched");
    EXPECT_EQ(SharedCatalog::GetRarity(id), before) << id;
  }
  // The card's row has no data, so its Rare can come only from the hero h_wolf. This is also why
  // looking up card_alien complains about h_alien.
  SharedCatalog::Update({Row("h_wolf", R"({"stats": {"rarity": "Rare"}})"), Row("card_wolf"), Row("h_panda")});
  for (auto& [id, before, after] : cases) EXPECT_EQ(SharedCatalog::GetRarity(id), after) << id;
  ExpectLine("h_alien");
  EXPECT_EQ(SharedCatalog::GetRarity("card_alien"), Rarity::None);
  EXPECT_EQ(SharedCatalog::GetRarity(TheoreticalItem("card_wolf", 1)), Rarity::None) << "a card without data";
}

TEST_F(SharedCatalogTest, StatsFollowTheHeroesLevel) {
  SharedCatalog::Update({Row("h_wolf", R"({"stats": {"damage": [5, 6], "hitpoints": [50, 60], "speed": "Fast"}})")});
  InventoryHero wolf("h_wolf");
  // The level is an index into the damage list, held within its ends: -1 and 0 give 5, 1 and 9
  // give 6.
  for (auto [level, damage] : {std::pair(-1, 5), {0, 5}, {1, 6}, {9, 6}}) {
    wolf.lvl = level;
    EXPECT_EQ(SharedCatalog::GetDamage(wolf), damage) << level;
  }
  EXPECT_EQ(SharedCatalog::GetSpeed(wolf), Speed::Fast);
  // An unknown hero is logged and has 0 hitpoints.
  ExpectLine("SharedCatalog does not contain HERO ID : h_panda");
  EXPECT_EQ(SharedCatalog::GetHitpoints(InventoryHero("h_panda")), 0);
}

TEST_F(SharedCatalogTest, OwnedItemsFollowTheirRows) {
  SharedCatalog::Update({Row("h_panda"), Row("card_panda", "{}")});
  InventoryHeroItem row;
  row.id = "h_panda";
  row.lvl = 8;
  InventoryHero panda(row);
  EXPECT_EQ(panda.CardId(), "card_panda");
  EXPECT_TRUE(panda.IsUpgradeable());
  EXPECT_EQ(panda.GetRequiredCardsForUpgrade(), 1000);
  // The hero keeps its own values, so a changed row counts only after SetValues. Level 9 is the
  // top: 8 can still be upgraded for 1000 cards, 9 can't.
  row.lvl = 9;
  panda.SetValues(row);
  EXPECT_FALSE(panda.IsUpgradeable());
  // Level -1 stands for a locked hero, which still counts as upgradeable.
  row.lvl = -1;
  EXPECT_TRUE(SharedCatalog::IsUpgradeable(row));
  EXPECT_FALSE(InventoryHero(row).IsUnlocked());

  InventoryItem plain;
  plain.id = "h_wolf";
  ExpectLine("Error, item IDs shoudl be the same");
  ExpectLine("Error, raw item should be an Inventory Hero type");
  // Neither the id nor the type fits, and both are logged. The id is taken over all the same while
  // the level stays at 9, so the hero now names a row that the catalogue doesn't have.
  panda.SetValues(plain);
  EXPECT_EQ(panda.id, "h_wolf");
  EXPECT_EQ(panda.lvl, 9);
  EXPECT_FALSE(panda.GetBaseProperties());

  InventoryCard card("card_panda", 1);
  EXPECT_TRUE(card.IsUnlocked());
  EXPECT_EQ(card.GetBaseProperties()->id, "card_panda");
  // For a missing row Properties throws, while GetProperties logs and returns null.
  EXPECT_THROW(InventorySkin("s_cape", 1).Properties(), KeyNotFound);
  ExpectLine("s_cape");
  EXPECT_FALSE(SharedCatalog::GetProperties("s_cape", GD::ItemClass::SKIN));
}

TEST_F(SharedCatalogTest, TheHighestPowerWithinTheLevelCounts) {
  EXPECT_FALSE(SuperpowerConfig::Get("h_x", 3)) << "without a catalogue";
  // The properties of "b" are JSON within a JSON string, hence the escaped quotes; those of "c"
  // are a bare number, to provoke the fault below.
  SharedCatalog::Update({Row("h_x", R"({"superpower": [{"requiredLvl": 1, "config": {"id": "a"}},
      {"requiredLvl": 2, "config": {"id": "b", "data": {"properties": "{\"min\": 4}"}}},
      {"requiredLvl": 5, "config": {"id": "c", "data": {"properties": 4}}}]})")});
  EXPECT_FALSE(SuperpowerConfig::Get("h_x", 0));
  // The power with the highest required level not above the hero's wins: at 3 that is "b" with 2,
  // as "c" needs 5. At 0 none qualifies and the result is null.
  for (auto [level, id] : {std::pair(1, "a"), {3, "b"}, {9, "c"}})
    EXPECT_EQ(SuperpowerConfig::Get("h_x", level)->id, id);
  EXPECT_THROW(SuperpowerConfig::Get("h_y", 3), KeyNotFound);

  using Properties = Shared<MinMaxInt>;
  // Without data the given default comes back, here null; data of the wrong form throws instead.
  EXPECT_FALSE(SuperpowerConfig::Get("h_x", 1)->Deserialize("properties", Properties()));
  EXPECT_THROW(SuperpowerConfig::Get("h_x", 5)->Deserialize("properties", Properties()), FormatFault);
  auto config = SuperpowerConfig::Get("h_x", 2);
  EXPECT_EQ(config->Deserialize("properties", Properties())->min, 4);
  // The config is shared with the catalogue, not a copy: the next Get sees 7, and so would any
  // other user of this hero's power.
  config->Serialize("properties", MinMaxInt{7, 8});
  EXPECT_EQ(SuperpowerConfig::Get("h_x", 2)->Deserialize("properties", Properties())->min, 7);
}

}  // namespace
}  // namespace game
