#include "missions/MissionManager.h"

#include "backend/local/LocalBackend.h"
#include "engine/world/Device.h"
#include "foundation/time/Time.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

struct MissionManagerTest : OnlineTest {
  OnlinePlayer& Begin() {
    Backend().rules.titleData.Set("missions", R"({
      "daily_missions": {"generators": [{"tracker": "add_x_friends", "targetValue": 2}]},
      "weekly_missions": {"resetPeriod": 10080, "generators": [{"tracker": "open_x_chests"}]}})");
    return AddPlayer("Kim");
  }
  static MissionContainer& Of(const char* key) { return *MissionManager::Inst()->Containers[key]; }
  static int Progress() { return Of("daily_missions").collection->missions[0]->progress; }
  static void AddFriend(OnlinePlayer& player, const char* id) {
    player.In([&] { GameEvents::OnFriendAdded->Raise(id); });
  }
  int ProgressAfterRestart(OnlinePlayer& player) {
    Settle();
    player.Quit();
    player.Launch();
    Settle();
    return player.In(Progress);
  }
};

TEST_F(MissionManagerTest, EachFriendCountsOnceAndOutlastsARestart) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  AddFriend(kim, "A");
  EXPECT_EQ(kim.In(Progress), 1);
  AddFriend(kim, "B");
  EXPECT_EQ(kim.In([] { return MissionManager::Inst()->Trackers.Count(); }), 1);
  Run(5.1);
  EXPECT_EQ(ProgressAfterRestart(kim), 2);
}

TEST_F(MissionManagerTest, NewPlayerGetsTheShippedMissions) {
  AddPlayer("Kim").In([] {
    EXPECT_GE(Of("daily_missions").collection->missions.Count(), 5);
    EXPECT_EQ(Of("weekly_missions").collection->missions.Count(), 4);
  });
}

TEST_F(MissionManagerTest, FailedUploadIsRepeated) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  Settle();
  Backend().trouble.refused = 1;
  kim.In([] { MissionManager::Inst()->SaveModified(); });
  Await([&] { return kim.In([] { return Of("daily_missions").IsModified(); }); });
  Backend().trouble.refused = 0;
  for (int second = 0; second < 41; ++second) {
    Run(1);
    Settle();
  }
  EXPECT_EQ(ProgressAfterRestart(kim), 1);
}

TEST_F(MissionManagerTest, RefusedDownloadIsRepeated) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  kim.In([] { MissionManager::Inst()->SaveModified(); });
  Settle();
  kim.Quit();
  Backend().sessions.OnArrived.Add([this](const Text&) { Backend().trouble.refused = 1; });
  kim.In([&] {
    Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind kind) {
      if (kind == Log::Kind::Error && line.Contains("Refused")) kim.ExpectLine("Refused");
    });
  });
  kim.Launch();
  Run(1);
  Backend().trouble.refused = 0;
  Await([&] { return kim.In([] { return !Of("daily_missions").collection->missions.IsEmpty() && Progress() == 1; }); });
}

TEST_F(MissionManagerTest, WhatOneDeviceClaimsIsGoneFromTheOtherWhoseProgressStays) {
  OnlinePlayer &phone = Begin(), &tablet = AddPlayer("Lou");
  tablet.Quit();
  tablet.In([id = phone.In([] { return Device::Facts->id; })] { Device::Facts->id = id; });
  tablet.Launch();
  Settle();
  ASSERT_EQ(tablet.id, phone.id);
  tablet.In([] {
    Of("daily_missions").collection->missions.Clear();
    Of("daily_missions").Commit();
  });
  Settle();

  bool isFresh = false;
  phone.In([&] {
    Of("daily_missions").collection->missions[0]->progress = 1;
    Of("weekly_missions").collection->missions[0]->progress = 1;
    MissionManager::Inst()->Refresh();
    MissionManager::Inst()->WhenRefreshed([&] { isFresh = true; });
  });
  EXPECT_FALSE(isFresh);
  Settle();
  EXPECT_TRUE(isFresh);
  tablet.In([] { MissionManager::Inst()->Retrieve(); });
  Settle();
  for (OnlinePlayer* device : {&phone, &tablet})
    device->In([] {
      EXPECT_TRUE(Of("daily_missions").collection->missions.IsEmpty());
      EXPECT_EQ(Of("weekly_missions").collection->missions[0]->progress, 1);
    });
}

TEST_F(MissionManagerTest, NothingIsDrawnForSaleThatCannotBeDone) {
  Backend().rules.titleData.Set("missions", R"({
      "daily_missions": {"generators": [{"tracker": "claim_free_daily_item"}, {"tracker": "add_x_friends"}]},
      "weekly_missions": {"generators": [{"tracker": "open_x_chests"}]}})");
  AddPlayer("Kim").In([] {
    const Shared<tessel::Mission> gift = Of("daily_missions").DrawAnother();
    ASSERT_TRUE(gift);
    EXPECT_EQ(gift->tracker, "claim_free_daily_item") << "at his own backend nobody can be befriended";
    TesselUserData& user = *TesselManager::Inst()->User;
    for (const Shared<StorefrontItem>& item : user.ShopStorefront.Value->dailyItems->item)
      user.Data.Value->latestPurchases.Add(
          Shared<PurchaseRecord>::Make(PurchaseRecord{.storeId = item->storeId, .utc = TesselTime::ServerUtc()}));
    EXPECT_FALSE(Of("daily_missions").DrawAnother());

    auto late = Shared<tessel::Mission>::Make();
    late->tracker = "claim_free_daily_item";
    late->target = 1;
    List<Shared<tessel::Mission>>& week = Of("weekly_missions").collection->missions;
    week.Clear();
    week.Add(late);
    Of("weekly_missions").ReplaceImpossible();
    EXPECT_EQ(week[0]->tracker, "open_x_chests");
  });
}

TEST_F(MissionManagerTest, DayAndWeekEndAtLocalMidnight) {
  Begin().In([] {
    constexpr int64_t kHour = 3'600'000;
    const int64_t sunday = Time::ToUtc(2040, 1, 8, 0, 0, 0) - 2 * kHour;
    *TesselTime::serverUtcDelta = 0;
    for (auto [key, hours] : {std::pair("daily_missions", 24), std::pair("weekly_missions", 168)}) {
      Clock::SetUtc(sunday - 12 * kHour, 2 * kHour);
      EXPECT_TRUE(Of(key).TryRegenerate());
      EXPECT_EQ(Of(key).collection->nextResetUTC, sunday);
      Clock::SetUtc(sunday - 1, 2 * kHour);
      EXPECT_FALSE(Of(key).TryRegenerate());
      Clock::SetUtc(sunday, 2 * kHour);
      EXPECT_TRUE(Of(key).TryRegenerate());
      EXPECT_EQ(Of(key).collection->nextResetUTC, sunday + hours * kHour);
    }
  });
}

}  // namespace
}  // namespace game
