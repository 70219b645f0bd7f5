/*
 * Drives the missions screen through taps in a running menu and compares what is drawn, what the
 * session holds and what the local backend has booked. Open replaces the day's drawn missions with
 * known ones and enters the screen, so that cells can be found by tracker. Several tests then
 * disturb this path with refused, delayed or lost answers, a clock moved past the reset, or a
 * reroll whose mission has gone.
 */
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/accounts/CloudSaves.h"
#include "engine/base/MessagePack.h"
#include "menu/economy/Shopper.h"
#include "menu/shared/widgets/UICollectItemsParticleFX.h"
#include "missions/MissionManager.h"
#include "missions/panel/MissionRerollUI.h"
#include "missions/panel/MissionsUI.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/Title.h"
#include "online/records/MissionBucket.h"
#include "support/Words.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {
namespace {

struct MissionScreenTest : Shopper {
  void SetUp() override {
    // The backend pays by its own table, so this entry has to match the rewards written in kRich.
    Backend().rules.missionRewards.Set("upgrade_hero", {{"CO", 30}, {"card_bulldog", 2}});
    Enter();
    Await([] { return !Daily().IsEmpty(); });
  }
  static MissionContainer& Day() { return *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS]; }
  static List<Shared<tessel::Mission>>& Daily() { return Day().collection->missions; }

  // The day's missions, each as its JSON without the id.
  void Open(std::initializer_list<const char*> missions) {
    ClaimRoadUpTo(50);
    Daily().Clear();
    for (const char* json : missions) {
      Shared<tessel::Mission> mission = Daily().Add(FromJson<Shared<tessel::Mission>>(json));
      // The mission has been added already, so the ids follow the order of the list from 1: three
      // missions get 1, 2 and 3.
      mission->id = Daily().Count();
      mission->descriptionKey = "mission_" + mission->tracker;
    }
    Day().Commit();
    DropWeeklyNamesakes();
    Tap("Home/Missions");
    Run(0.7);
  }
  // The week's are drawn by lot, and a cell bears the name of its tracker.
  static void DropWeeklyNamesakes() {
    MissionContainer& week = *MissionManager::Inst()->Containers[MissionContainer::WEEKLY_MISSIONS];
    for (const Shared<tessel::Mission>& daily : Daily())
      week.collection->missions.RemoveIf([&](const auto& weekly) { return weekly->tracker == daily->tracker; });
    week.Commit();
  }
  void Pay(const char* path) {
    Tap(path);
    TapText("Buy");
  }
  static int Badge() { return NotificationTagManager::GetValue(NotificationTag::CompletedMissions_Daily); }

  // One mission for each state: kDone and kRich can be claimed, kBegun stands at a fifth of its
  // target, and kLockedHero and kLockedMode ask for a hero and a mode that the player does not
  // have.
  static constexpr const char
      *kDone = R"({"tracker": "play_x_matches", "target": 3, "progress": 3, "rewards": [{"id": "KE", "amount": 20}]})",
      *kBegun =
          R"({"tracker": "deal_x_damage", "target": 500, "progress": 100, "rewards": [{"id": "KE", "amount": 8}]})",
      *kRich = R"({"tracker": "upgrade_hero", "target": 1, "progress": 1,
                                           "rewards": [{"id": "CO", "amount": 30}, {"id": "card_bulldog", "amount": 2}]})",
      *kLockedHero = R"({"tracker": "win_x_matches", "target": 2, "progress": 1, "heroes": ["h_alien"]})",
      *kLockedMode = R"({"tracker": "save_x_goals", "target": 2, "modes": ["football"]})";
};

// Each is a suite of its own, so that they run side by side.
using MissionClaimTest = MissionScreenTest;
using MissionOfferTest = MissionScreenTest;

TEST_F(MissionScreenTest, NothingShowsOrCountsBeforeTheRoadOpensThem) {
  // The two sides of the threshold: at 49 there is neither the button nor a tracker, so deeds
  // before it leave no progress.
  for (int trophies : {49, 50}) {
    ClaimRoadUpTo(trophies);
    EXPECT_EQ(bool(Find("Home/Missions")), trophies == 50);
    EXPECT_EQ(MissionManager::Inst()->Trackers.IsEmpty(), trophies == 49);
  }
}

TEST_F(MissionScreenTest, ListsTheFurthestFirstAndLeadsToThem) {
  Open({kLockedHero, kBegun, kLockedMode, kDone, R"({"tracker": "open_x_chests", "target": 2})"});
  // Finished first, then the playable ones by their share of the target, then the locked ones
  // likewise: 3/3, 100/500, 0/2, and after them 1/2 and 0/2. The locked 1/2 thus stands below the
  // playable 0/2.
  EXPECT_EQ(Cells("Missions/List/Content", 8),
            (std::vector<Text>{"Today", "play_x_matches", "deal_x_damage", "open_x_chests", "win_x_matches",
                               "save_x_goals", "Daily bonus", "This week"}));
  EXPECT_EQ(TextOf("deal_x_damage/Words"), Words("mission_deal_x_damage", 500));
  EXPECT_EQ(TextOf("deal_x_damage/Bar"), "100/500");
  EXPECT_EQ(Badge(), 1);
  // Until Missions/Swapping is tapped, a swap is offered for the locked mission but not for the
  // one begun.
  EXPECT_TRUE(Find("win_x_matches/Swap") && !Find("deal_x_damage/Swap"));
  Save("missions");

  Tap("win_x_matches/Go");
  EXPECT_TRUE(Shows("ALIEN"));
  Run(5);
  EXPECT_TRUE(Find("Daily/Lit") && !Find("Weekly/Lit"));
  Tap("Missions/Weekly");
  Run(0.6);
  EXPECT_TRUE(!Find("Daily/Lit") && Find("Weekly/Lit"));
  Tap("Missions/Daily");
  Run(0.6);
  Tap("open_x_chests/Go");
  EXPECT_EQ(CurrentScreen(), "Shop");
}

TEST_F(MissionScreenTest, AFilmExplainsWhatIsAsked) {
  Open(
      {R"({"tracker": "knock_out_x_opponents_using_ability", "target": 5, "sprite": "power",
            "video": "Videos/Abilities/power_punch", "rewards": [{"id": "KE", "amount": 30}]})",
       R"({"tracker": "claim_free_daily_item", "target": 1, "sprite": "SHOP_ICO", "rewards": [{"id": "KE", "amount": 5}]})",
       kLockedMode});
  Save("missions-info");
  EXPECT_FALSE(Find("claim_free_daily_item/Info"));
  Tap("knock_out_x_opponents_using_ability/Info");
  Run(0.6);
  EXPECT_TRUE(Find("Stage/Film"));
  Save("missions-film");
}

TEST_F(MissionScreenTest, ANewDayBringsNewOnes) {
  Open({kBegun});
  Back();
  Clock::SetUtc(Day().collection->nextResetUTC + 1000, 0);
  Tap("Home/Missions");
  EXPECT_GE(Daily().Count(), 5);
  // Today takes index 0 and the missions 1 to Count, so with five of them the bonus cell is at 6.
  EXPECT_EQ(Cells("Missions/List/Content", 99)[size_t(Daily().Count()) + 1], "Daily bonus");
}

TEST_F(MissionScreenTest, TheLastMinuteIsCountedAndMidnightBringsNewOnes) {
  Open({kBegun});
  // Less than half a minute is left, yet a whole minute is shown: the time is rounded up rather
  // than down to 0m.
  Clock::SetUtc(Day().collection->nextResetUTC - 30'000, 0);
  Run(1.5);
  EXPECT_EQ(TextOf("Missions/Day"), "1m");
  EXPECT_TRUE(TextOf("Today/Timer").Contains("1m"));
  Clock::SetUtc(Day().collection->nextResetUTC - 500, 0);
  Run(2);
  EXPECT_GE(Daily().Count(), 5);
  EXPECT_NE(TextOf("Missions/Day"), "1m");
}

TEST_F(MissionScreenTest, NewOnesThatCannotBeDoneGiveWayWhileTheyAreSeen) {
  Open({kBegun});
  // Kept aside, because the reset moves nextResetUTC on.
  const int64_t midnight = Day().collection->nextResetUTC;
  MissionBucket& bucket = *Title::Missions->Value.Get(Day().SaveKey);
  bucket.generators = FromJson<List<Shared<MissionGenerator>>>(
      R"([{"tracker": "claim_free_daily_item"}, {"tracker": "open_x_chests"}])");
  bucket.impossibleGenerators.Clear();
  // Each daily item is marked as bought one millisecond into the new day. The free gift is then
  // already taken when the missions are drawn, which makes claim_free_daily_item impossible.
  for (const Shared<StorefrontItem>& item : Session().User->ShopStorefront.Value->dailyItems->item)
    Session().User->Data.Value->latestPurchases.Add(
        Shared<PurchaseRecord>::Make(PurchaseRecord{.storeId = item->storeId, .utc = midnight + 1}));
  Clock::SetUtc(midnight - 500, 0);
  Run(2);
  EXPECT_EQ(Daily().Count(), 2);
  EXPECT_FALSE(Find("claim_free_daily_item")) << "he has taken the day's gift";
}

TEST_F(MissionClaimTest, KeysComeAtOnceAndOtherRewardsArePresented) {
  Open({kDone, kDone, kRich});
  // The two kDone have the ids 1 and 2, and either may be shown first, so the one that stays is 3
  // minus the claimed one.
  const int claimed = Find("play_x_matches")->Get<MissionVisualizer>()->Mission()->id;
  Tap("play_x_matches/Go");
  EXPECT_EQ(CurrentScreen(), "Missions");
  Await([&] { return Inventory().Keys == 20; });
  EXPECT_EQ(Daily()[0]->id, 3 - claimed) << "the other one of its kind stays";
  Run(0.3);
  EXPECT_GT(MenuManager::Inst()->missionsUI->battlePassParticles->UnderWay(), 0);
  Save("missions-keys");

  Tap("upgrade_hero/Go");
  Collect();
  EXPECT_EQ(CurrentScreen(), "Missions");
  EXPECT_EQ(Inventory().Coins, 130);
  EXPECT_EQ(AtBackend().currency["CO"], 130);
  EXPECT_EQ(Badge(), 1);
}

TEST_F(MissionClaimTest, ARefusedOneIsAskedForAgainAndALateOneCountsOnce) {
  Open({kRich, kDone});
  // The claim is turned down once; that the coins still arrive, and only once, shows that it was
  // repeated.
  RefuseNextRequest();
  Tap("upgrade_hero/Go");
  Collect();
  EXPECT_EQ(CurrentScreen(), "Missions");
  EXPECT_EQ(Inventory().Coins, 130);
  // From here the answers come late: the cell must be gone before the claim is confirmed, and the
  // confirmation arrives while the shop is open.
  Backend().trouble = {.delay = 1};

  Tap("play_x_matches/Go");
  Back();
  Tap("Home/Missions");
  EXPECT_FALSE(Find("play_x_matches"));
  Back();
  Tap("Home/Shop");
  Run(3);
  EXPECT_EQ(CurrentScreen(), "Shop") << "the answer has nothing to show";
  EXPECT_EQ(AtBackend().currency["KE"], 20);
  EXPECT_EQ(Inventory().Keys, 20);
}

using MissionOutageTest = MissionScreenTest;

TEST_F(MissionOutageTest, OneIsPaidOnceWhetherItsClaimOrOnlyTheAnswerIsLost) {
  // The trouble ends with the session, so that the claim repeated after the reconnection gets
  // through.
  Backend().sessions.OnGone.Add([this](const Text&) { Backend().trouble = {}; });
  Open({kDone, kDone});
  for (int paid : {20, 40}) {
    bool arrives = paid == 40;
    Run(1);
    // At 20 the delay holds the claim back until the disconnection loses it, so nothing was
    // booked. At 40 the claim arrives and only its answer is lost, so the repeat must not be
    // booked again.
    Backend().trouble = {.delay = arrives ? 0.0 : 1, .lost = arrives};
    Tap("play_x_matches/Go");
    if (!arrives) Session().Client->Client->Disconnect();
    Await([&] { return Inventory().Keys == paid; });
    Run(1);
    EXPECT_EQ(Daily().Count(), arrives ? 0 : 1);
  }
  EXPECT_EQ(AtBackend().currency["KE"], 40);
  MissionManager::Inst()->Retrieve();
  Run(1);
  EXPECT_TRUE(Daily().IsEmpty());
}

TEST_F(MissionOutageTest, ASavedOneThatWasClaimedIsPaidNoSecondTime) {
  Open({kDone});
  // The list drops the mission when it is claimed; this pointer keeps it, with its id, for the
  // return below.
  Shared<tessel::Mission> claimed = Daily().First();
  Tap("play_x_matches/Go");
  Await([&] { return Inventory().Keys == 20; });
  Daily().Add(claimed);  // as the save of a device that was killed in between
  Day().Commit();
  Tap("play_x_matches/Go");
  Run(2);
  EXPECT_EQ(Inventory().Keys, 20);
  EXPECT_TRUE(Daily().IsEmpty());
}

// Day().Generate() takes the mission away while the reroll window still refers to it. In the first
// round this precedes the purchase, and no gems go. In the second a draw has already been paid
// for; the purchase after Generate costs nothing, and the draw joins the list as its last mission.
// Hence 10 gems in all, not 20.
TEST_F(MissionOutageTest, ARerollOfAMissionThatHasGoneCostsNothingOrBringsOneMore) {
  Give({{"GE", 100}});
  Title::Settings->Ads.Value->freeMissionRerollsPerDay = 0;
  const int gems = Inventory().Gems;
  for (bool isDrawn : {false, true}) {
    Open({kLockedHero});
    Tap("win_x_matches/Swap");
    if (!isDrawn) Day().Generate();
    Pay("Reroll/Buy");
    Run(1.2);
    if (isDrawn) Day().Generate(), Pay("Reroll/Buy");
    Back();
    Run(0.5);
    EXPECT_EQ(Inventory().Gems, isDrawn ? gems - 10 : gems);
    Shared<tessel::Mission> drawn = MenuManager::Inst()->missionsUI->reroll->toMission->Mission();
    if (isDrawn) EXPECT_EQ(Daily().Last(), drawn);
  }
}

TEST_F(MissionOfferTest, RerollsAreFreeThenPaidThenSpentAndTheLastDrawCounts) {
  Give({{"GE", 100}});
  // The free reroll is counted apart: one free and these two make the 3/3 in the title.
  Title::Settings->Ads.Value->maxMissionRerollsPerDay = 2;
  const int gems = Inventory().Gems;
  List<Text> kinds;
  GameEvents::OnMissionReroll->Add([&](const Text&, const Text& kind, const Text&) { kinds.Add(kind); });
  Open({kBegun, kDone});
  Tap("Missions/Swapping");
  EXPECT_FALSE(Find("play_x_matches/Swap"));
  Tap("deal_x_damage/Swap");
  Tap("Reroll/Free");
  Back();
  EXPECT_TRUE(Find("Reroll/Dice")) << "nothing closes it during a roll";
  Run(1.2);
  Save("missions-reroll");
  Watch("Reroll/Watch");
  Run(1.5);
  Pay("Reroll/Buy");
  Run(1.2);
  EXPECT_EQ(kinds, (List<Text>{"FREE", "AD", "GE"}));
  EXPECT_EQ(Inventory().Gems, gems - 10);
  EXPECT_EQ(AtBackend().currency["GE"], gems - 10);
  EXPECT_EQ(TextOf("Reroll/Title"), Words("Reroll") + " 3/3");
  EXPECT_FALSE(Find("Reroll/Free") || Find("Reroll/Buy") || Find("Reroll/Watch"));
  MissionRerollUI& window = *MenuManager::Inst()->missionsUI->reroll;
  Shared<tessel::Mission> drawn = window.toMission->Mission();
  MissionManager::Inst()->Save();  // as another one's progress does, before the game is ended
  Run(0.5);
  // Read from the backend's store, since the list in memory would not show whether the draw was
  // saved while the window was still open.
  const Bytes saved = tessel::CloudSaves::Read(Backend().store, LocalPlayerInfo::PlayerID(), Day().SaveKey);
  EXPECT_EQ(Unpack<tessel::MissionCollection>(saved).missions[0]->id, drawn->id);
  Back();
  EXPECT_EQ(Daily()[0], drawn);
  EXPECT_TRUE(drawn->tracker != "deal_x_damage" && drawn->tracker != "play_x_matches");

  // The drawn mission becomes the one to replace. The purchase is called directly, as the limit
  // has removed its button, and the scene is left before the roll can end.
  window.Visualize(*window.toMission);
  window.GemsReroll({});
  Scenes::Load("MainMenu");
  Run(0.2);
  EXPECT_NE(Daily()[0], drawn) << "a paid draw outlasts the menu";
}

TEST_F(MissionOfferTest, BonusMissionsShareOneLimit) {
  Give({{"GE", 100}});
  const int gemsBefore = Inventory().Gems;
  Title::Settings->Ads.Value->bonusMissionsPerDay = 2;
  Open({kBegun});
  Pay("Daily bonus/Buy");
  Run(0.3);
  EXPECT_TRUE(Find("News/Mission"));
  EXPECT_EQ(AtBackend().currency["GE"], gemsBefore - 10);
  Save("missions-bonus");
  Back();
  Watch("Daily bonus/Watch");
  Await([] { return Daily().Count() == 3; });
  Run(0.3);
  Back();
  // Both bonuses were taken for the day, yet the week's cell shows them as spent too.
  EXPECT_EQ(TextOf("Weekly bonus/Words"), "Bonus mission (2/2)");
  Tap("Daily bonus/Buy");
  EXPECT_TRUE(Shows("#LimitReached"));
  EXPECT_EQ(Inventory().Gems, gemsBefore - 10);
}

// Checks nothing about the missions and only writes pictures; the DISABLED_ prefix keeps
// GoogleTest from running it unless asked.
TEST_F(MissionScreenTest, DISABLED_Pictures) {
  Open({kDone, kRich, kBegun, kLockedHero, kLockedMode});
  Tap("Missions/Swapping");
  for (const char* language : {"en", "ar"}) {
    SetLanguage(language);
    Day().RaiseOnUpdated();
    SaveShapes(std::string("missions-") + language);
    Tap("deal_x_damage/Swap");
    SaveShapes(std::string("reroll-") + language);
    Back();
  }
}

}  // namespace
}  // namespace game
