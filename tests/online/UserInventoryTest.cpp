/*
 * Checks the inventory that the game keeps on its own side: changes made ahead of the backend,
 * amounts held back from display, upgrades and advertisement tokens. The tests call Update and
 * UpdateCurrency by hand, in the place of an answer from the backend. Local changes are recorded
 * in a story as id, class and amount.
 */
#include "models/ShippedData.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "support/TestWorld.h"

namespace game {
namespace {

class UserInventoryTest : public TestWorld {
 public:
  UserInventoryTest() {
    inventory.OnLocalItemAmountChanged.Add([this](const Text& id, const Text& itemClass, int amount) {
      story += Format("{0} {1} {2}, ", id, itemClass, amount).Str();
    });
  }
  // Initialised before the constructor's body runs, so the listener there already has an inventory
  // to attach to.
  TesselUserInventory& inventory = *Add<TesselManager>()->Inventory;
  std::string story;
};

TEST_F(UserInventoryTest, AppliesChangesHere) {
  inventory.UpdateCurrency({{"CO", 100}, {"GE", 5}});
  EXPECT_EQ(inventory.ModifyCurrencyLocally(Currency::CO, -30), 70);
  // 70 - 200 would fall below zero, so nothing changes: the old amount is returned and the story
  // gets no entry.
  EXPECT_EQ(inventory.ModifyCurrencyLocally(Currency::CO, -200), 70);
  inventory.ModifyItemAmountLocally("h_wolf", "hero", 1, 0);
  EXPECT_TRUE(inventory.Heroes.Find("h_wolf")->IsUnlocked());
  // The null entry is skipped and the items around it still count.
  inventory.ModifyItemAmountsLocally(
      {Shared<TheoreticalItem>::Make("card_wolf", 3), nullptr, Shared<TheoreticalItem>::Make("GE", 2)});
  EXPECT_EQ(story, "CO currency -30, h_wolf hero 1, card_wolf card 3, GE currency 2, ");

  // GE is 5 + 2 = 7. A hero's amount is -1 while locked and 0 once unlocked, unlike a card's,
  // which starts at 0.
  for (auto [id, amount] :
       {std::pair("CO", 70), {"GE", 7}, {"KE", 0}, {"card_wolf", 3}, {"h_wolf", 0}, {"h_panda", -1}})
    EXPECT_EQ(inventory.GetItemAmount(id), amount) << id;
  EXPECT_TRUE(inventory.ContainsCards("card_wolf", 3));
  EXPECT_FALSE(inventory.ContainsCards("card_wolf", 4));
  inventory.Update(UserInventoryModel());
  EXPECT_EQ(inventory.GetItemAmount("card_wolf"), 0) << "the backend knows better";
}

TEST_F(UserInventoryTest, ShowsTheTruthLessWhatIsHeldBack) {
  UserInventoryModel truth;
  truth.currency = {{"CO", 100}, {"GE", 50}};
  truth.cards.Add(Fresh)->id = "card_wolf";
  auto expect = [&](int coins, int gems, int cards, int hero) {
    EXPECT_EQ(inventory.Coins, coins);
    EXPECT_EQ(inventory.Gems, gems);
    EXPECT_EQ(inventory.GetItemAmount("card_wolf"), cards);
    EXPECT_EQ(inventory.GetItemAmount("h_wolf"), hero);
  };
  inventory.Update(truth);
  // Both prices are taken off at once. 50 - 30 leaves 20 gems, while 100 - 900 is shown as 0 and
  // not as a debt.
  tessel::HeldPrice price = inventory.Pay({"GE", 30}), dear = inventory.Pay({"CO", 900});
  expect(0, 20, 0, -1);
  // Letting go of a price gives the amount back to the display.
  dear = nullptr;
  expect(100, 20, 0, -1);

  auto item = [](const char* id, int amount) { return Shared<TheoreticalItem>::Make(id, amount); };
  // Held before it has arrived: the 500 coins don't lower the 100 already shown, but will hide the
  // rise to 600.
  Held won = inventory.Hold({item("CO", 500), item("card_wolf", 3), nullptr, item("h_wolf", 1)});
  expect(100, 20, 0, -1);
  truth.currency = {{"CO", 600}, {"GE", 20}};
  truth.cards.First()->count = 3;
  truth.heroes.Add(Fresh)->id = "h_wolf";
  // Let go before the update, because the new 20 gems already lack the 30 paid. Otherwise they
  // would be taken off twice.
  price = nullptr;  // it is answered
  inventory.Update(truth);
  expect(100, 20, 0, -1);
  inventory.Update(truth);  // whatever brings it again
  expect(100, 20, 0, -1);

  story.clear();
  std::vector<int> told;
  inventory.Coins.AddListener([&](int coins) { told.push_back(coins); }, false);
  Held copy = won;
  // Shows the winnings at once although a copy still exists. Dropping both afterwards must change
  // and tell nothing more.
  inventory.Return(won);
  expect(600, 20, 3, 0);
  copy = won = nullptr;
  Frame();
  expect(600, 20, 3, 0);
  EXPECT_EQ(told, std::vector{600});
  EXPECT_EQ(story, "CO currency 500, card_wolf card 3, h_wolf hero 1, ");
}

TEST_F(UserInventoryTest, UpgradesWhatCanBePaid) {
  SharedCatalog::Update(ShippedData::Catalog());
  Shared<InventoryHero> wolf = inventory.Heroes.Find("h_wolf");
  EXPECT_FALSE(inventory.CanUpgrade(wolf)) << "locked";
  wolf->lvl = 0;
  // Coins alone aren't enough; the hero's cards are needed as well.
  inventory.SetCurrencyLocally(Currency::CO, wolf->GetRequiredCoinsForUpgrade());
  EXPECT_FALSE(inventory.CanUpgrade(wolf));
  inventory.Cards.Find("card_wolf")->count = wolf->GetRequiredCardsForUpgrade();
  EXPECT_TRUE(inventory.CanUpgrade(wolf));
  wolf->lvl = 9;
  EXPECT_FALSE(inventory.CanUpgrade(wolf));
  EXPECT_FALSE(inventory.CanUpgrade(nullptr));
}

TEST_F(UserInventoryTest, CountsTheLatestAdvertisements) {
  Title::Update({{"settings_ads", R"({"rewardedAdLimitPer20Min": 3})"}});
  int64_t now = TesselTime::ServerUtc(), minute = 60'000;
  // The limit is 3 in 20 minutes. Three uses are 21 minutes old and are dropped, one still counts,
  // and 3 - 1 = 2 remain.
  for (int minutes : {21, 21, 21, 5}) inventory.ConsumedAdTokens.Value.Add(now - minutes * minute);
  EXPECT_EQ(inventory.GetAvailableTokens(Token::AD), 2);
  EXPECT_EQ(inventory.ConsumedAdTokens.Value.Count(), 1);
  EXPECT_TRUE(inventory.TryConsumeTokenLocally(Token::AD, 1));
  EXPECT_TRUE(inventory.TryConsumeTokenLocally(Token::AD, 1));
  EXPECT_FALSE(inventory.TryConsumeTokenLocally(Token::AD, 1));
  EXPECT_EQ(lines.back(), "Out of tokens [AD : 1]");
  // The one recent use and the two made here.
  EXPECT_EQ(FromJson<List<int64_t>>(Preferences::GetText("cons_ad_tok")).Count(), 3) << "kept at once";
}

}  // namespace
}  // namespace game
