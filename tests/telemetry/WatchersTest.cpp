/*
 * Tests what becomes of logged errors, of a journal that grows too long and of players who are
 * banned. The ban tests add records to the player's data in the local backend, push them to his
 * session and wait for the texts on the screen. A ban's times are offsets from the backend's
 * clock, which `behind` sets apart from the device's.
 */
#include "backend/client/modules/UserInventory.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "services/LocalCrashReports.h"
#include "support/Words.h"
#include "telemetry/UserBanTracker.h"
#include "telemetry/Watched.h"

namespace game {
namespace {

struct WatchersTest : Watched {
  void Ban(int64_t fromNow, int64_t untilFromNow, const Text& message = {}) {
    auto ban = [&, now = Clock::UtcMs() + behind](tessel::LocalUser& user) {
      user.data->banRecords.Add(Shared<UserBanRecord>::Make(UserBanRecord{now + fromNow, now + untilFromNow, message}));
    };
    // The same offset goes into the pushed server time, so that the record and the clock it is
    // judged by agree.
    Change(Backend(), ban, behind);
  }
  int64_t behind = 0;  // ms that the device's clock is
  static constexpr int64_t kHour = 3'600'000, kYear = 365 * 24 * kHour;
};

TEST_F(WatchersTest, ErrorsBecomeReports) {
  Enter();
  services::LocalCrashReports& service = *services::LocalCrashReports::Current;
  EXPECT_EQ(service.userId, LocalPlayerInfo::PlayerID());
  EXPECT_EQ(service.keys.GetOrAdd("scene"), "MainMenu");
  Log::Warning("It wobbles.");
  ExpectLine("It fell.");
  Log::Error("It fell.");
  ASSERT_EQ(service.reports.size(), 1);
  EXPECT_TRUE(service.reports[0].StartsWith("It fell.\n"));

  // Enough failures that a reporter which reported its own errors would show up as further calls.
  service.ThrowNext(5);
  service.calls.clear();
  ExpectLine("And again.");
  Log::Error("And again.");
  Frame();
  EXPECT_LE(service.calls.size(), 1) << "a report that fails is not reported";
}

TEST_F(WatchersTest, AFullJournalBeginsAnew) {
  services::Journal journal("notes.jsonl");
  // The 25 entries fall into 11, 11 and 3: a full file becomes the .old one, and the second to do
  // so replaces the first.
  for (int i = 0; i < 25; ++i) journal.Write({{"text", Text(std::string(100'000, 'x'))}});
  EXPECT_EQ(file_size(Files::DataFolder() / "notes.jsonl") / 100'000, 3);
  EXPECT_EQ(file_size(Files::DataFolder() / "notes.jsonl.old") / 100'000, 11);
}

TEST_F(WatchersTest, ABanTakesTheMenuAway) {
  Enter();
  Ban(-2 * kHour, -kHour, "Over");
  Ban(kHour, 2 * kHour, "To come");
  // This ban and the next both cover the present; the earlier in the list is shown. It has no
  // message, hence the standard one. Its 26 hours and 90 seconds read 1d 2h 1m, and the odd 30
  // seconds leave room for the time the test takes.
  Ban(-kHour, 26 * kHour + 90'000);
  Ban(-kHour, 11 * kYear, "Second");
  Await([&] { return Shows("#banned_title"); });
  Run(0.3);
  Back();
  EXPECT_TRUE(Shows("#banned_message"));
  EXPECT_TRUE(Shows(Words("#ban_length", "1d 2h 1m")));
  EXPECT_FALSE(MenuManager::HasInstanceCheck());
  Save("ban");
  TapText("Quit");
  EXPECT_TRUE(App::IsQuitting());
}

TEST_F(WatchersTest, ABanEndsByTheBackendsClock) {
  Enter();
  // By the device's clock this ban runs from now for an hour, but by the backend's it ended an
  // hour ago, so the menu stays.
  behind = 2 * kHour;
  Ban(-2 * kHour, -kHour);
  Run(0.5);
  EXPECT_TRUE(MenuManager::HasInstanceCheck());
  // The other way round: the device thinks that the ban ended almost two days ago, yet it holds.
  behind = -48 * kHour;
  Ban(-kHour, kHour + 90'000);
  Await([&] { return Shows(Words("#ban_length", "1h 1m")); });
}

TEST_F(WatchersTest, ABanTellsHowLongItLasts) {
  Enter();
  SetLanguage("ar");  // whose labels turn numbers round
  // 301 hours are 12 days and 13 hours, whose digits appear as 21 and 31. Half a minute counts as
  // a whole one.
  for (auto [length, words] : {std::pair(301 * kHour + 30'000, "21ي 31س"), {kHour / 120, "1د"}}) {
    // The former ban would otherwise still be the first that holds.
    Change(Backend(), [](tessel::LocalUser& user) { user.data->banRecords.Clear(); });
    Ban(-kHour, length);
    Await([&] { return Shows(Words("#ban_length", words)); });
  }
}

TEST_F(WatchersTest, AMatchThatEndsDuringABanIsPaidAfterIt) {
  Enter();
  Destroy(Scenes::Find<UserBanTracker>());  // arenas have none
  Ban(-kHour, 11 * kYear);
  const TesselManager& session = *TesselManager::Inst();
  const int coins = session.Inventory->Coins.Value;
  // Refused while the ban lasts. Insist has to keep the request alive, so that the 12 coins arrive
  // once the records are cleared.
  session.Client->Inventory->GrantMatchReward.Insist({.rewardCoins = 12});
  ExpectLine("banned");
  Await([&] { return Shows("#banned_title"); });
  EXPECT_EQ(session.Inventory->Coins.Value, coins);
  Change(Backend(), [](tessel::LocalUser& user) { user.data->banRecords.Clear(); });
  Await([&] { return session.Inventory->Coins.Value == coins + 12; });
}

TEST_F(WatchersTest, WhoIsBannedForGoodNeverSeesTheMenu) {
  Enter();
  Ban(-kHour, 11 * kYear, "Cheating");
  Await([&] { return Shows("#banned_title"); });
  Scenes::Load("MainMenu");  // as at his next start
  Run(1);
  EXPECT_TRUE(Shows("Cheating") && Shows("#banned_permanently"));
  EXPECT_FALSE(MenuManager::IsReady->Value);
  Save("ban-at-start");
  TapText("Quit");
}

}  // namespace
}  // namespace game
