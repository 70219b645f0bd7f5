/*
 * Plays one visit to the shop, from claiming the free daily chest and paying for its bonus to
 * buying coins, and compares what two journals recorded of it. The taps drive the menu; the local
 * analytics service gathers its events in memory, while the backend writes rows to an events table
 * that is read with SQL. The two name the same purchase differently, so each has its own expected
 * list, in the order things happened.
 */
#include "engine/storage/Files.h"
#include "menu/economy/Shopper.h"
#include "telemetry/Watched.h"

namespace game {
namespace {

using Lines = Watched::Lines;

// What the journals keep of a visit.
struct ShopVisitTest : Shopper {
  Lines AtService() {
    Lines lines;
    for (const auto& event : services::LocalAnalytics::Current->events)
      lines.push_back(Watched::Line(event.name, event.parameters));
    return lines;
  }
  Lines InBackendTable() {
    Lines lines;
    // Ordering by rowid keeps the rows in the order they were inserted, which the comparison of
    // whole lists relies on.
    auto rows =
        Backend().store.Query("SELECT name, parameters FROM events WHERE name != 'device_info' ORDER BY rowid", {});
    while (rows.Next()) lines.push_back((rows.TextAt(0) + " " + rows.TextAt(1)).Str());
    return lines;
  }
};

TEST_F(ShopVisitTest, IsInBothJournals) {
  Give({{"GE", 100}});
  // The whole list is compared below, so events from before the visit must go first.
  services::LocalAnalytics::Current->events.clear();
  std::string freeId = std::to_string(Session().User->ShopStorefront.Value->dailyItems->item.First()->storeId);
  Tap("Home/Shop");
  Run(0.6);
  Watch("Daily/c_cardboard/Claim");
  OpenUpToBonus();
  Tap("ChestBonus/Buy");
  Collect();
  Buy("Content/Coins/CO");
  Collect();

  EXPECT_EQ(AtService(), (Lines{"free_item_claimed store_id=" + freeId + "L", R"(chest_open id="c_cardboard")",
                                R"(chest_bonus_claimed_GE item_id="c_cardboard")",
                                R"(item_purchased store_id=301L currency_name="GE" value="30")"}));
  EXPECT_TRUE(
      Files::ReadText("analytics.jsonl").Contains(R"({"event":"item_purchased","parameters":{"store_id":301,)"));
  // Rows may arrive after the last tap has returned. Five is the length of the list expected
  // below; comparing at once could see fewer.
  Await([&] { return InBackendTable().size() >= 5; });
  EXPECT_EQ(
      InBackendTable(),
      (Lines{R"(rewarded_ad_impression {"source":"Local","placement":"shop_daily_item_purchase","currency":"USD",)"
             R"("precision":-1,"value":20000})",
             R"(store_item_purchase {"Store Id":)" + freeId +
                 R"(,"Currency":"CO","Price":0.0,"Claimed Items":)"
                 R"("[{\"id\":\"c_cardboard\",\"itemClass\":\"chest\",\"amount\":1,\"expire\":0}]"})",
             R"(chest_opened {"id":"c_cardboard"})", R"(chest_bonus_claimed {"token":"GE","chest":"c_cardboard"})",
             R"(store_item_purchase {"Store Id":301,"Currency":"GE","Price":30.0,"Claimed Items":)"
             R"("[{\"id\":\"CO\",\"itemClass\":\"currency\",\"amount\":300,\"expire\":0}]"})"}));
}

}  // namespace
}  // namespace game
