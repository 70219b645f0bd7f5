/*
 * Checks that daily and weekly missions keep their progress, claims and purchases through
 * restarts, lost connections, refused requests and a second device, and that they are renewed at
 * the right midnight. Simulated players run their own clients against one local backend. A test
 * changes the collections directly or by raising game events, lets everything settle and then
 * looks at the result, often after a restart, so that what was stored counts and not what was in
 * memory. The clocks are set by hand to reach midnight, a change to summer time or a clock that is
 * wrong.
 */
#include "missions/MissionManager.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "engine/world/TimeZone.h"
#include "foundation/time/Time.h"
#include "missions/MissionExtensions.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

struct MissionManagerTest : OnlineTest {
  // The missions have to be set before the player is added, since her client draws from them at
  // its start. There is one for the day and one for the week, so missions[0] is unambiguous.
  OnlinePlayer& Begin() {
    Backend().rules.titleData.Set("missions", R"({
      "daily_missions": {"generators": [{"tracker": "add_x_friends", "targetValue": 2}]},
      "weekly_missions": {"resetPeriod": 10080, "generators": [{"tracker": "open_x_chests"}]}})");
    return AddPlayer("Kim");
  }
  // Has to run inside a player's In, because MissionManager::Inst() is that of the game which is
  // current.
  static MissionContainer& Of(const char* key) { return *MissionManager::Inst()->Containers[key]; }
  // Needs at least one daily mission; an empty collection has no first one.
  static int Progress() { return Of("daily_missions").collection->missions[0]->progress; }
  // Raises the event alone. No friendship arises at the backend, so any string will do as an id.
  static void AddFriend(OnlinePlayer& player, const char* id) {
    player.In([&] { GameEvents::OnFriendAdded->Raise(id); });
  }
  int GemsAtBackend(const OnlinePlayer& player) {
    return tessel::Belongings::Count(*Backend().users.Find(player.id)->inventory, "GE");
  }
  // Settles before quitting and again after the launch, so the number comes from what was stored
  // and loaded again.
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
  // The same friend twice counts once. With B it becomes 2, which is the target.
  EXPECT_EQ(kim.In(Progress), 1);
  AddFriend(kim, "B");
  EXPECT_EQ(kim.In([] { return MissionManager::Inst()->Trackers.Count(); }), 1);
  // Gives the client time to save by itself; the next test quits without this pause.
  Run(5.1);
  EXPECT_EQ(ProgressAfterRestart(kim), 2);
}

TEST_F(MissionManagerTest, WhoQuitsAtOnceKeepsWhatHeHasDone) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  EXPECT_EQ(ProgressAfterRestart(kim), 1);
}

TEST_F(MissionManagerTest, TheLastOneThatIsClaimedDoesntComeBackFinished) {
  OnlinePlayer& kim = Begin();
  Settle();
  AddFriend(kim, "A"), AddFriend(kim, "B");
  kim.DropLine();
  // The line has to be down before she claims, so that the backend can't learn of it until the
  // next start.
  Await([&] { return !kim.IsSignedIn(); });
  kim.In([] {
    // Claiming the last mission leaves an empty collection. The backend still has the finished one
    // and must not bring it back: whatever mission is there after the restart has a progress of 0.
    Of("daily_missions").collection->missions.Clear();
    Of("daily_missions").Commit();
  });
  kim.Quit();
  kim.Launch();
  Settle();
  EXPECT_EQ(kim.In(Progress), 0);
}

// Sets no missions of its own, unlike the tests that call Begin, and so sees those that come with
// the game.
TEST_F(MissionManagerTest, NewPlayerGetsTheShippedMissions) {
  AddPlayer("Kim").In([] {
    EXPECT_GE(Of("daily_missions").collection->missions.Count(), 5);
    EXPECT_EQ(Of("weekly_missions").collection->missions.Count(), 4);
  });
}

// A swap and bonus missions. The last one finds fewer gems than it costs, as if another device had spent them.
TEST_F(MissionManagerTest, OneThatWasPaidForOutlastsTheGameWithItsPrice) {
  OnlinePlayer& kim = Begin();
  Settle();
  Backend().Transact("gems", [&] { return Backend().users.Find(kim.id)->inventory->currency.Set("GE", 25), true; });
  // The first purchase takes the place of the drawn mission, the others come on top. The
  // collection therefore holds 1, 2 and 3 missions in the three rounds.
  int replaced = kim.In([] { return Of("daily_missions").collection->missions[0]->id; }), count = 1;
  // From 25 gems each purchase takes 10: 15 are left, then 5, and the third takes the last 5 and
  // stops at 0 instead of going below it.
  for (auto [isDone, left] : {std::pair(false, 15), {true, 5}, {true, 0}}) {
    // In the first round the purchase is held up, so the game ends before the backend has dealt
    // with it. In the others the backend does take the gems, as the wait below shows, but the
    // exchange is disturbed by a loss. Both times the mission and its price must come out
    // together.
    Backend().trouble = {.delay = isDone ? 0.0 : 5, .lost = isDone};
    // Gives the ids 85, 75 and 70, so each round can look for its own mission.
    const int id = 70 + left;
    kim.In([&] {
      tessel::HeldPrice price = TesselManager::Inst()->Inventory->Pay({"GE", 10});
      tessel::Mission bought{.id = id, .tracker = "open_x_chests", .target = 2};
      // exchange hands over the id to replace once and leaves 0 behind, so later rounds replace
      // nothing.
      Of("daily_missions").Buy(Token::GE, price, Shared<tessel::Mission>::Make(bought), std::exchange(replaced, 0));
    });
    if (isDone) Await([&] { return GemsAtBackend(kim) == left; });
    kim.Quit();
    Backend().trouble = {};
    // The second start shows that a purchase which was made up for at the first isn't paid again.
    for (int start = 0; start < 2; ++start) {
      kim.Launch();
      Settle();
      EXPECT_EQ(GemsAtBackend(kim), left);
      EXPECT_EQ(kim->Inventory->Gems, left);
      kim.In([&] {
        EXPECT_EQ(Of("daily_missions").collection->missions.Count(), count);
        EXPECT_TRUE(Of("daily_missions").Find(id));
      });
      if (start == 0) kim.Quit();
    }
    ++count;
  }
}

TEST_F(MissionManagerTest, FailedUploadIsRepeated) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  Settle();
  Backend().trouble.refused = 1;
  kim.In([] { MissionManager::Inst()->SaveModified(); });
  // A refused upload must leave the collection marked as modified, as otherwise nobody would know
  // that it still has to be sent.
  Await([&] { return kim.In([] { return Of("daily_missions").IsModified(); }); });
  Backend().trouble.refused = 0;
  // Nobody calls SaveModified again here; the client has to repeat it by itself within these 41
  // seconds.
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
  // Refusals begin only when the session has arrived, so signing in succeeds and the requests
  // after it fail.
  Backend().sessions.OnArrived.Add([this](const Text&) { Backend().trouble.refused = 1; });
  kim.In([&] {
    Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind kind) {
      // The refusal is expected only when its line really appears, so the test doesn't depend on
      // whether it is logged.
      if (kind == Log::Kind::Error && line.Contains("Refused")) kim.ExpectLine("Refused");
    });
  });
  kim.Launch();
  Run(1);
  Backend().trouble.refused = 0;
  // The collection may still be empty while the download is being repeated, and Progress would
  // then read a first mission that isn't there.
  Await([&] { return kim.In([] { return !Of("daily_missions").collection->missions.IsEmpty() && Progress() == 1; }); });
}

TEST_F(MissionManagerTest, WhatOneDeviceClaimsIsGoneFromTheOtherWhoseProgressStays) {
  OnlinePlayer &phone = Begin(), &tablet = AddDevice(phone);
  tablet.In([] {
    // Emptying the collection and committing it stands for claiming all its missions.
    Of("daily_missions").collection->missions.Clear();
    Of("daily_missions").Commit();
  });
  Settle();

  bool isFresh = false;
  phone.In([&] {
    // The phone doesn't know of the claim yet and makes progress in both collections. In the daily
    // one the claim must win, while the weekly progress has nothing against it and must reach both
    // devices.
    Of("daily_missions").collection->missions[0]->progress = 1;
    Of("weekly_missions").collection->missions[0]->progress = 1;
    MissionManager::Inst()->Refresh();
    MissionManager::Inst()->WhenRefreshed([&] { isFresh = true; });
  });
  // The refresh is still under way, so the callback has to wait for it rather than run at once.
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

TEST_F(MissionManagerTest, ADeviceThatHasSleptTakesOverWhatWasDoneMeanwhile) {
  OnlinePlayer& phone = Begin();
  Settle();
  AddFriend(phone, "A");
  Settle();
  phone.DropLine();  // before it has told the backend
  // Asleep, it doesn't sign in again, so the tablet can go on alone while the phone's progress
  // stays unsent.
  phone.isAsleep = true;
  OnlinePlayer& tablet = AddDevice(phone);
  tablet.In([] {
    Of("weekly_missions").collection->missions[0]->progress = 1;
    Of("weekly_missions").Commit();
    Of("daily_missions").collection->missions.Clear();
    Of("daily_missions").Commit();
  });
  Settle();
  // The tablet is silenced too, so what the phone learns comes from the backend alone.
  tablet.DropLine();
  tablet.isAsleep = true;

  phone.isAsleep = false;
  Await([&] { return phone.IsSignedIn(); });
  Settle();
  // Looks once right after waking and once after a restart, which shows that the phone has also
  // stored what it took over.
  for (int start = 0; start < 2; ++start) {
    phone.In([] {
      EXPECT_TRUE(Of("daily_missions").collection->missions.IsEmpty()) << "it has been claimed";
      EXPECT_EQ(Of("weekly_missions").collection->missions[0]->progress, 1);
    });
    if (start > 0) break;
    phone.Quit();
    phone.Launch();
    Settle();
  }
}

// On two devices of one account.
struct MidnightTest : MissionManagerTest {
  static constexpr const char* kDay = MissionContainer::DAILY_MISSIONS;

  // The target of 9 is out of reach here, so the friends mission is never finished by accident.
  // The one with random heroes shows whether two devices draw alike.
  void SetUp() override {
    Backend().rules.titleData.Set("missions", R"({
      "daily_missions": {"generators": [{"tracker": "add_x_friends", "targetValue": 9}, {"tracker": "open_x_chests"},
                                        {"tracker": "win_x_matches", "heroes": ["h_bulldog", "h_cat"], "selectHero": "Random"}]},
      "weekly_missions": {"resetPeriod": 10080, "generators": [{"tracker": "open_x_chests"}]}})");
    phone = &AddPlayer("Kim");
    tablet = &AddDevice(*phone);
  }
  // Goes one second past the reset, for the test itself and for both devices, since each game has
  // a clock of its own.
  void PassMidnight() {
    const int64_t later = phone->In([] { return Of(kDay).collection->nextResetUTC; }) + 1'000;
    Clock::SetUtc(later);
    for (OnlinePlayer* device : {phone, tablet}) device->In([=] { Clock::SetUtc(later); });
  }
  // Also checks that new missions were really due; a second call on the same day would fail.
  static void Wake(OnlinePlayer& device) {  // as the menu does
    device.In([] { EXPECT_TRUE(Of(kDay).TryRegenerate()); });
  }
  // Gives an empty pointer if no such mission is left, which is how the tests recognize a claimed
  // one.
  static Shared<tessel::Mission> Among(OnlinePlayer& device, const char* tracker) {
    return device.In([=] {
      auto found = Of(kDay).collection->missions.Find([=](const auto& each) { return each->tracker == tracker; });
      return found ? *found : Shared<tessel::Mission>();
    });
  }
  void Upload(OnlinePlayer& device) {
    device.In([] { MissionManager::Inst()->SaveModified(); });
    Settle();
  }

  OnlinePlayer *phone = nullptr, *tablet = nullptr;
};

TEST_F(MidnightTest, WhoWakesLaterTakesOverWhatWasDoneSince) {
  PassMidnight();
  Wake(*phone);
  Settle();
  AddFriend(*phone, "A");
  Upload(*phone);
  // The id is looked up before In is entered, as Among goes into the device itself. Then just this
  // mission is removed, as if it had been claimed.
  phone->In([claimed = Among(*phone, "open_x_chests")->id] {
    Of(kDay).collection->missions.RemoveIf([=](const auto& each) { return each->id == claimed; });
    Of(kDay).Commit();
  });
  Settle();

  // The tablet hasn't renewed its missions yet, so these two friends belong to the old day. After
  // waking it must show the phone's 1, neither its own 2 nor a sum of 3.
  AddFriend(*tablet, "A"), AddFriend(*tablet, "B");  // for yesterday's
  Upload(*tablet);
  Wake(*tablet);
  Settle();
  Upload(*phone);
  for (OnlinePlayer* device : {phone, tablet}) {
    ASSERT_TRUE(Among(*device, "add_x_friends"));
    EXPECT_EQ(Among(*device, "add_x_friends")->progress, 1);
    EXPECT_FALSE(Among(*device, "open_x_chests")) << "it has been claimed";
  }
}

TEST_F(MidnightTest, BothDrawTheSameAtOnceAndWithoutALineToo) {
  for (bool isOffline : {false, true}) {
    PassMidnight();
    if (isOffline) {
      tablet->DropLine();
      Await([&] { return !tablet->IsSignedIn(); });
    }
    // Neither has heard from the other, yet id and heroes must match. Otherwise the progress of
    // one could not be matched with the mission of the other.
    Wake(*phone), Wake(*tablet);
    EXPECT_EQ(Among(*phone, "win_x_matches")->id, Among(*tablet, "win_x_matches")->id);
    EXPECT_EQ(Among(*phone, "win_x_matches")->heroes, Among(*tablet, "win_x_matches")->heroes);
    AddFriend(*phone, "A");
    AddFriend(*tablet, "A"), AddFriend(*tablet, "B");
    Await([&] { return tablet->IsSignedIn(); });
    Settle();
    Upload(*phone), Upload(*tablet);
    phone->In([] { MissionManager::Inst()->Refresh(); });
    Settle();
    // The phone counted 1 and the tablet 2. The larger number wins; adding them up would give 3,
    // though both counted the friend "A".
    for (OnlinePlayer* device : {phone, tablet}) EXPECT_EQ(Among(*device, "add_x_friends")->progress, 2);
  }
}

TEST_F(MissionManagerTest, AClockThatIsSetOverMidnightTakesNoMissions) {
  OnlinePlayer& kim = Begin();
  AddFriend(kim, "A");
  AddFriend(kim, "B");
  Run(5.1);
  kim.In([] {
    // Sets the clock of her device alone, one minute past the reset. The device renews its
    // missions, but for the backend the day isn't over, so the old ones must come back with their
    // progress of 2.
    Clock::SetUtc(Of("daily_missions").collection->nextResetUTC + 60'000);
    EXPECT_TRUE(Of("daily_missions").TryRegenerate());
  });
  Settle();
  EXPECT_EQ(kim.In(Progress), 2);
  EXPECT_FALSE(kim.In([] { return Of("daily_missions").TryRegenerate(); }));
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
    // Marks each item of the day as bought. Then nothing is left to claim, and no mission may be
    // offered at all.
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
    // The gift can't be claimed any more, so the mission for it gives way to one from the weekly
    // generators, of which there is just one.
    Of("weekly_missions").ReplaceImpossible();
    EXPECT_EQ(week[0]->tracker, "open_x_chests");

    // One level below the highest a hero can still be upgraded; at the highest the mission would
    // be impossible.
    for (int level : {GD::CONST::MAX_HERO_LVL - 1, GD::CONST::MAX_HERO_LVL}) {
      TesselManager::Inst()->Inventory->Heroes.Find("h_panda")->lvl = level;
      EXPECT_EQ(MissionExtensions::CanBeDoneNow("upgrade_hero"), level < GD::CONST::MAX_HERO_LVL);
    }
  });
}

TEST_F(MissionManagerTest, DayAndWeekEndAtMidnightThoughSummerTimeBeginsOrEndsBefore) {
  Begin().In([] {
    constexpr int64_t kHour = 3'600'000;
    // This day is a Sunday, and the clock starts twelve hours earlier. The day and the week that
    // are running then end at the same midnight, so one expected value serves both.
    const int64_t sunday = Time::ToUtc(2040, 1, 8, 0, 0, 0);  // by UTC
    *TesselTime::serverUtcDelta = 0;
    // Local midnight is at minus the offset that holds at that time. In the first case the change
    // from 2 to 1 comes at -5, well before, so midnight is at -1. In the third it comes at -2,
    // just as midnight is reached, and sets the clock back to 23:00, so the day ends at -1. In the
    // last one midnight has passed at -2 when the change at -1 brings it a second time, and the
    // first one counts.
    struct {
      const char* what;
      int64_t change;  // hours from that midnight on; and the offsets before and after it
      int before, after, end;
    } cases[] = {{"it ends in the evening", -5, 2, 1, -1},
                 {"it begins in the evening", -5, 1, 2, -2},
                 {"it ends at midnight", -2, 2, 1, -1},
                 {"it begins at midnight", -1, 1, 2, -1},
                 {"it ends an hour later", -1, 2, 1, -2}};
    for (auto [what, change, before, after, end] : cases)
      for (const char* key : MissionContainer::ALL_KEYS) {
        *TimeZone::Next = {sunday + change * kHour, after * kHour};
        Clock::SetUtc(sunday - 12 * kHour, before * kHour);
        // A reset that lies far in the past makes each case start with a renewal, whatever the one
        // before has left.
        Of(key).collection->nextResetUTC = 0;
        EXPECT_TRUE(Of(key).TryRegenerate());
        EXPECT_EQ(Of(key).collection->nextResetUTC, sunday + end * kHour) << what << ", " << key;
      }
  });
}

TEST_F(MissionManagerTest, DayAndWeekEndAtLocalMidnight) {
  Begin().In([] {
    constexpr int64_t kHour = 3'600'000;
    // Midnight for a place two hours ahead of UTC, the offset that is passed to each SetUtc below.
    const int64_t sunday = Time::ToUtc(2040, 1, 8, 0, 0, 0) - 2 * kHour;
    *TesselTime::serverUtcDelta = 0;
    for (auto [key, hours] : {std::pair("daily_missions", 24), std::pair("weekly_missions", 168)}) {
      Clock::SetUtc(sunday - 12 * kHour, 2 * kHour);
      EXPECT_TRUE(Of(key).TryRegenerate());
      EXPECT_EQ(Of(key).collection->nextResetUTC, sunday);
      // A single millisecond before midnight is still too early; the next step, exactly at
      // midnight, is enough.
      Clock::SetUtc(sunday - 1, 2 * kHour);
      EXPECT_FALSE(Of(key).TryRegenerate());
      Clock::SetUtc(sunday, 2 * kHour);
      EXPECT_TRUE(Of(key).TryRegenerate());
      EXPECT_EQ(Of(key).collection->nextResetUTC, sunday + hours * kHour);
      // For the day the reset now lies 24 hours after the Sunday, and the clock goes back to 24
      // hours before it. A reset 48 hours away, two periods, is still put up with. One hour more
      // makes it 49, and the missions are renewed, as otherwise a clock that once ran far ahead
      // would block them for a long time.
      Clock::SetUtc(sunday - hours * kHour, 2 * kHour);
      EXPECT_FALSE(Of(key).TryRegenerate()) << "the clock is behind for a while";
      Clock::SetUtc(sunday - (hours + 1) * kHour, 2 * kHour);
      EXPECT_TRUE(Of(key).TryRegenerate()) << "it was far ahead before";
    }
  });
}

}  // namespace
}  // namespace game
