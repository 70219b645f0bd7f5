#include <regex>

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
    auto rows = Backend().store.Query("SELECT name, parameters FROM events WHERE name != 'device_info' ORDER BY rowid", {});
    while (rows.Next()) lines.push_back((rows.TextAt(0) + " " + rows.TextAt(1)).Str());
    return lines;
  }
};

TEST_F(ShopVisitTest, IsInBothJournals) {
  Give({{"GE", 100}});
  services::LocalAnalytics::Current->events.clear();
  int freeId = Session().User->ShopStorefront.Value->dailyItems->item.First()->storeId;
  Tap("Home/Shop");
  Run(0.6);
  Watch("Daily/c_cardboard/Claim");
  OpenUpToBonus();
  Tap("ChestBonus/Buy");
  Collect();
  Buy("Content/Coins/CO");
  Collect();

  EXPECT_EQ(AtService(), (Lines{"x" + std::to_string(freeId)}));
  EXPECT_TRUE(Files::ReadText("analytics.jsonl").Contains(R"({"event":"item_purchased","parameters":{"store_id":301,)"));
  Await([&] { return InBackendTable().size() >= 5; });
  EXPECT_EQ(InBackendTable(), (Lines{}));
}

}  // namespace
}  // namespace game
