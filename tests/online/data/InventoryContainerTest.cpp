/*
 * Checks a container with a fixed set of items, which rows from the backend fill in and expiry
 * empties again. Entries stay in place throughout; just their contents change, and a counter shows
 * how often listeners were told.
 */
#include "online/data/InventoryContainer.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct InventoryContainerTest : TestWorld {
  InventoryContainer<InventoryCard> cards{{"card_a", "card_b", "card_c"}};
  int updates = 0;

  InventoryContainerTest() {
    cards.AddListener(Callback<>([this] { ++updates; }), true);
  }
  // An expire of 0 means that the item doesn't run out.
  static Shared<InventoryItem> Row(const Text& id, int count, int64_t expire = 0) {
    auto row = Shared<InventoryItem>::Make();
    row->id = id;
    row->count = count;
    row->expire = expire;
    return row;
  }
};

TEST_F(InventoryContainerTest, HasAnEntryForEachKnownItem) {
  EXPECT_FALSE(cards.HasValue());
  EXPECT_EQ(cards.Value.Count(), 3);
  EXPECT_EQ(updates, 0);

  ExpectLine("Item is not defined in Backend Constants : card_x");
  // Entries keep the order of the known ids, not that of the rows. An unknown id is logged and
  // skipped, and the whole batch is told as one update.
  cards.UpdateValues<InventoryItem>({Row("card_c", 4), Row("card_x", 1), Row("card_a", 2)});
  EXPECT_TRUE(cards.HasValue());
  EXPECT_EQ(updates, 1);
  std::string all;
  for (const auto& card : cards) all += card->id.Str() + std::to_string(card->count) + " ";
  EXPECT_EQ(all, "card_a2 card_b0 card_c4 ");
  EXPECT_FALSE(cards.Find("card_x"));

  cards.UpdateValues<InventoryItem>({});
  EXPECT_EQ(cards.Find("card_c")->count, 0) << "what the backend leaves out is gone";
}

TEST_F(InventoryContainerTest, ItemsExpireByTheServersClock) {
  int64_t now = Time::UtcNow();
  cards.UpdateValues<InventoryItem>({Row("card_a", 1), Row("card_b", 1, now - 1), Row("card_c", 1, now + 60'000)});
  cards.RemoveExpired();
  // One update for the rows and one for the expiry of card_b. Another pass finds nothing to remove
  // and tells nobody.
  EXPECT_EQ(updates, 2);
  EXPECT_TRUE(cards.Find("card_a")->IsUnlocked());
  EXPECT_FALSE(cards.Find("card_b")->IsUnlocked());
  cards.RemoveExpired();
  EXPECT_EQ(updates, 2);

  TesselTime::SetServerUtcTime(now + 120'000);
  EXPECT_EQ(TesselTime::ServerUtc(), now + 120'150);
  cards.RemoveExpired();
  EXPECT_FALSE(cards.Find("card_c")->IsUnlocked());
  // Expiry locks the entry but leaves it findable by its id.
  EXPECT_EQ(cards.Find("card_c")->id, "card_c");
}

}  // namespace
}  // namespace game
