/*
 * Follows the trophy road from its slider arithmetic through claims, unlocked modes and friends'
 * markers to the flights that fill the home bars after a match. Tests set the player's trophies
 * and the claimed part with SetRoad, open the road and compare what it shows with session and
 * backend. Steps are named from 1 on the screen but indexed from 0 in Visualizers. The homecoming
 * tests put a last reward in place, or play a real match, and watch the bars.
 */
#include "Climber.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/MatchHost.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/pass/BattlePassNextItemSlider.h"
#include "menu/economy/pass/LastMatchRewardTracker.h"
#include "menu/economy/road/RoadSteps.h"
#include "menu/economy/road/TrophyRoadFriend.h"
#include "menu/economy/road/TrophyRoadItemVisualizer.h"
#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/social/play/EventsUI.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {
namespace {

TEST(RoadArithmeticTest, EachStepIsReachedInTheMiddleOfItsShare) {
  TrophyRoad road;
  EXPECT_EQ(RoadSteps::SliderPosition(road, 50), 0);
  for (int trophies : {10, 30, 60}) road.items.Add(Shared<TrophyRoadRewardItem>::Make())->requiredTrophies = trophies;
  // Each of the three steps has a third and is reached in its middle: 10 at 1/6, 30 at 1/2. The
  // way between is linear, so 5 lies at 1/12. From 30 to 60 it covers 30/31 of a third, which is
  // 30/93, and so ends just short of 5/6. 900 stops at 5/6 and negative trophies at 0.
  for (auto [trophies, place] :
       {std::pair{-4, 0.0f}, {5, 1 / 12.0f}, {10, 1 / 6.0f}, {30, 0.5f}, {60, 0.5f + 30 / 93.0f}, {900, 5 / 6.0f}})
    EXPECT_FLOAT_EQ(RoadSteps::SliderPosition(road, trophies), place) << trophies;
}

struct RoadTest : Climber {
  TrophyRoadManager& Road() { return *MenuManager::Inst()->trophyRoad; }
  void TapStep(int number) { Tap(Format("vis_{0}/Picture", number).View()); }
  // Puts the friend straight into the session, not the backend. The name is also his id, so his
  // marker is called friend_ plus the name. Call it before opening the road that should show him.
  void AddFriend(const Text& name, int trophies) {
    auto profile = Shared<PlayerProfileModel>::Make(PlayerProfileModel{.id = name, .displayName = name});
    profile->stats->totalTrophies = trophies;
    Session().Friends->Profiles.Set(name, profile);
  }
};
using RoadTroubleTest = RoadTest;

TEST_F(RoadTest, StepsAreClaimedOneByOne) {
  SetRoad(200, 115);
  // The bar sets the player's trophies against the next unclaimed step: 115 is claimed, so step 9
  // at 135 comes next. After the three claims below it reads 220, the place of step 12.
  EXPECT_EQ(TextOf("Home/Road/Bar"), "<sprite name=trophy>200/135");
  EXPECT_EQ(TextOf("Home/Road/Rank"), "VI");
  Tap("Home/Road");
  EXPECT_EQ(TextOf("Road/Body/Rank"), "Capable");
  TapStep(10);
  EXPECT_TRUE(Shows("Try")) << "it isn't its turn";
  Run(0.4);
  Back();
  Run(0.4);
  for (int step : {9, 10}) {  // a chest, a hero
    TapStep(step);
    Collect();
    EXPECT_EQ(CurrentScreen(), "Road");
    ExpectTrueBalances();
  }
  EXPECT_EQ(TextOf("vis_11/Name"), "Ability: Jump Kick");
  TapStep(11);
  Await([&] { return Shows("Unlocked - Jump Kick"); });
  Await([&] { return bool(Find("Reward/Unlock")); });
  Save("road-won-ability");
  Collect();
  EXPECT_TRUE(Shows("#about_jump_kick"));
  EXPECT_TRUE(Road().Visualizers[10]->Claimed());
  EXPECT_FALSE(Road().Visualizers[11]->ReadyToClaim());
  UIVideoDescriptionPopUp::Main()->Close();
  Run(0.4);
  Back();
  EXPECT_EQ(TextOf("Home/Road/Bar"), "<sprite name=trophy>200/220");
  EXPECT_EQ(TextOf("Home/Road/Rank"), "III");
  EXPECT_FALSE(Find("Home/Road/News"));
}

TEST_F(RoadTest, AnUnlockedModeCanBeChosen) {
  SetRoad(20, 10);
  Tap("Home/Road");
  TapStep(2);
  Collect();
  Await([] { return UISlideshowPopUp::Main()->IsOpen(); });
  Run(0.4);
  Back();
  Run(0.4);
  Back();
  Tap("Home/Play");
  EXPECT_TRUE(EventsUI::SelectedGameEvents->Contains("chicken"));
  Run(3);
  Tap("Modes/Brawl/Card");
  Tap("Modes/Chicken/Card");
  EXPECT_FALSE(EventsUI::SelectedGameEvents->Contains("chicken"));
  Tap("Modes/Chicken/Card");
  EXPECT_TRUE(EventsUI::SelectedGameEvents->Contains("chicken"));
}

TEST_F(RoadTest, AHeroAheadCanBeTried) {
  SetRoad(55, 50);
  Tap("Home/Road");
  TapStep(5);
  Run(0.4);
  TapText("Try");
  Await([] { return PracticeRoomManager::HasInstanceCheck() && !UILoadingWindow::Inst()->IsVisible(); });
  EXPECT_EQ(*PracticeRoomManager::SelectedHero, "h_bunny");
  Back();
  Await([&] { return CurrentScreen() == "Road"; });
}

TEST_F(RoadTest, TheNearestFriendsStandBesideEachOtherAndTheWayBackIsShown) {
  SetRoad(200, 190);
  for (int i = 0; i < 30; ++i) AddFriend(Format("F{0}", i), 290 - 10 * i);
  Tap("Home/Road");
  // The 30 friends have 290 down to 0 trophies. The 24 that are kept, nearest to the player's 200,
  // reach from 290 down to 60 and are sorted from the lowest up.
  ASSERT_EQ(Road().Friends.Count(), 24);
  EXPECT_EQ(Road().Friends.First()->GetTotalTrophies(), 60);
  const float own = Find("Slider/Player")->Position().x;
  const float width = Find("friend_F9")->Size().x * Find("friend_F9")->WorldScale().x;
  // F9 has 290 - 90 = 200 trophies like the player and stands at his place. F8, F10 and F11 are so
  // close that they would cover him, so they move away by whole marker widths.
  for (auto [marker, places] : {std::pair("friend_F11", -2.f), {"friend_F10", -1}, {"friend_F9", 0}, {"friend_F8", 1}})
    EXPECT_NEAR(Find(marker)->Position().x, own + places * width, 1) << marker;
  EXPECT_NEAR(Find("vis_12")->Position().x, Find("point_12")->Position().x, 1);
  Drag("Road/Steps", {-950, 0});
  Tap("Steps/ToTheLeft");
  Run(0.5);
  EXPECT_NEAR(Find("Slider/Player")->Position().x, Screen::Size().x / 2, 2);
  Back();
  Session().Friends->Profiles.Remove("F7");
  ExpectLine("Friend is null or not found");  // as his marker wakes
  Tap("Home/Road");
  EXPECT_FALSE(Find("friend_F7"));
  // With F7 gone there is room for one more, F24 with 290 - 240 = 50.
  EXPECT_EQ(Road().Friends.First()->GetTotalTrophies(), 50);
}

TEST_F(RoadTest, OnlyFriendsWhoWouldCoverEachOtherLeaveTheirTrophies) {
  SetRoad(200, 190);
  for (auto [name, trophies] : {std::pair("Ann", 0), {"Lou", 0}, {"Kim", 220}}) AddFriend(name, trophies);
  Tap("Home/Road");
  auto place = [&](int friendIndex) { return Road().Friends[friendIndex]->rectTransform->AnchoredPosition().x; };
  // Ann and Lou both have 0 trophies, so one keeps the place and the other moves by a marker's
  // width. Kim is alone at 220 and stays exactly at step 12.
  EXPECT_EQ(place(0), 0);
  EXPECT_EQ(place(1), Road().friendTemplate->rectTransform->Size().x);
  EXPECT_NEAR(Find("friend_Kim")->Position().x, Find("point_12")->Position().x, 1);
}

TEST_F(RoadTest, FriendsBehindItsEndStandInARow) {
  SetRoad(3000, 3000);
  for (int i = 0; i < 9; ++i) AddFriend(Format("F{0}", i), 2990 + 100 * i);
  Tap("Home/Road");
  for (int drag = 0; drag < 15; ++drag) Drag("Road/Steps", {-800, 0});
  auto place = [&](const auto& marker) { return marker->rectTransform->Position().x; };
  const float width = Find("friend_F1")->Size().x * Find("friend_F1")->WorldScale().x;
  for (int i = 2; i < 9; ++i) EXPECT_NEAR(place(Road().Friends[i]) - place(Road().Friends[i - 1]), width, 1);
  EXPECT_LT(place(Road().Friends.Last()) + width / 2, Screen::Size().x);
  EXPECT_NEAR(Find("vis_12")->Position().x, Find("point_12")->Position().x, 1);
}

TEST_F(RoadTroubleTest, EveryGateAndHeroIsExplained) {
  for (const Shared<TrophyRoadRewardItem>& step : Title::TrophyRoad->Value->items) {
    Text itemClass = GD::ItemClass::ExtractFromId(step->id);
    // Steps of a class other than hero need no explanation; an id without a class is a gate and
    // does.
    if (!itemClass.IsEmpty() && itemClass != GD::ItemClass::HERO) continue;
    const TrophyRoadItemInfo* info = Road().FindInfo(step->id);
    ASSERT_TRUE(info && info->videoClip.IsSet()) << step->id.Str();
    EXPECT_FALSE(info->title.Value().IsEmpty() || info->description.Value().IsEmpty()) << step->id.Str();
  }
}

TEST_F(RoadTroubleTest, OnlyAnotherRoadIsBuiltAnewAndAnEmptyOneShowsNothing) {
  Tap("Home/Road");
  auto changed = Shared<TrophyRoad>::Make(Copy(*Title::TrophyRoad->Value));
  Title::TrophyRoad->UpdateValue(changed);
  // An equal copy is no reason to rebuild: the contents decide, not the object. Changing one
  // amount in that same copy is enough.
  EXPECT_FALSE(Road().RebuildIfRequired());
  changed->items[0]->amount = 7;
  EXPECT_TRUE(Road().RebuildIfRequired());
  EXPECT_EQ(TextOf("vis_1/Amount"), "7");
  Back();
  Title::TrophyRoad->UpdateValue(Fresh);
  Tap("Home/Road");
  EXPECT_FALSE(Find("vis_1") || Find("Steps/Slider"));
}

TEST_F(RoadTroubleTest, RefusedLateAndLostAnswersLeaveWhatIsTrue) {
  SetRoad(10, 0);
  Tap("Home/Road");
  RefuseOnce();
  TapStep(1);
  CloseError();
  Backend().trouble = {.delay = 4};
  TapStep(1);
  Run(2);
  EXPECT_EQ(CurrentScreen(), "Processing");
  Collect();
  Backend().trouble = {};
  ExpectTrueBalances();
  Back();

  SetRoad(135, 115);
  Tap("Home/Road");
  Backend().trouble.lost = 1;
  TapStep(9);
  // The trouble may end only after the backend has booked the claim; otherwise the answer could
  // still get through and nothing would be lost.
  Await([&] { return InfoAtBackend().trophyRoad->maxRewardClaimedTrophies == 135; });
  Backend().trouble = {};
  Collect();  // the chest comes with the next log-in
  ExpectTrueBalances();
  EXPECT_EQ(Info().trophyRoad->maxRewardClaimedTrophies, 135);
}

struct HomecomingTest : RoadTest {
  int Shown(std::string_view bar) {
    std::string text = TextOf(bar).Str();
    // The number follows a sprite tag: for a bar with 200/135 behind the tag, stoi reads 200 and
    // stops at the slash. Without a tag find gives npos, and npos + 1 is 0, so the whole text is
    // read. A text without a number there throws.
    return std::stoi(text.substr(text.find('>') + 1));
  }
  void AwaitHome() {
    Await([&] { return CurrentScreen() == "Home" && !UILoadingWindow::Inst()->IsVisible(); });
  }
  // Stages the return from a match: the player already owns everything, and the last reward tells
  // the menu what is still to fly into the bars. The keys are split into keys - 1 and a bonus of
  // 1, so keys must be at least 1.
  void ComeBackWith(int keys, int trophies) {
    Give({{"KE", keys}});
    SetRoad(trophies, 0);
    *FinalResultUI::lastReward = PlayerReward{.keys = keys - 1, .bonusKeys = 1, .trophies = trophies};
    Scenes::Load("MainMenu");
    // The old menu may show Home as well, so a frame has to pass first or AwaitHome could end at
    // once.
    Frame();
    AwaitHome();
    Run(0.2);
  }
};

TEST_F(HomecomingTest, WhatARealMatchPaysFliesIntoTheBars) {
  MatchHost::Inst()->StartMatch("brawl");
  Await([] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
  ModeManagerBase::Inst()->MatchMaxDuration = 10;
  for (PlayerData& record : *PlayerData::Spawned)
    if (record.IsControlledLocally()) record.SetScore(50);
  Await([&] { return Inventory().Keys > 0 && Session().User->TotalTrophies() > 0; });
  Ref<UIButton> onward = GameUI::Inst()->finalResultUI->continueButton;
  Await([&] { return onward->IsActiveAndEnabled(); });
  Run(1);
  Tap(*onward->Get<UiRect>());
  Run(3);
  Tap("Earnings/Exit");
  AwaitHome();
  // The match has already credited everything, yet the bars begin at 0 and reach the real totals
  // only with the flights.
  EXPECT_EQ(Shown("Home/Pass/Bar"), 0);
  EXPECT_EQ(Shown("Home/Road/Bar"), 0);
  Run(6);
  EXPECT_EQ(Shown("Home/Pass/Bar"), Inventory().Keys);
  EXPECT_EQ(Shown("Home/Road/Bar"), Session().User->TotalTrophies());
  EXPECT_FALSE(Scenes::Find<LastMatchRewardTracker>());
}

TEST_F(HomecomingTest, ArrivalsCountOneByOneKeysFirst) {
  ComeBackWith(6, 100);
  std::set<int> keys;
  int mostDrawn = 0;
  for (double end = Clock::Now() + 6; Clock::Now() < end; Frame()) {
    keys.insert(Shown("Home/Pass/Bar"));
    // No trophy may land before the pass bar has shown each value from 0 to 6, which makes seven
    // entries in the set. Looking at every frame is what catches the single steps.
    if (Shown("Home/Road/Bar") > 0) ASSERT_EQ(keys.size(), 7u);
    mostDrawn = std::max(mostDrawn, Find("Flights/Trophies/Pieces")->Get<ParticleSystem>()->ParticleCount());
  }
  EXPECT_EQ(mostDrawn, 81);
  EXPECT_EQ(Shown("Home/Road/Bar"), 100);
  EXPECT_TRUE(Find("Home/Pass/Ready") && Find("Home/Road/Ready"));
}

TEST_F(HomecomingTest, WhoLeavesMeanwhileFindsTrueBars) {
  ComeBackWith(6, 8);
  Run(1);
  Tap("Home/Heroes");
  Back();
  EXPECT_EQ(Shown("Home/Pass/Bar"), 6);
  EXPECT_EQ(Shown("Home/Road/Bar"), 8);
  EXPECT_FALSE(Find("Flights/Count"));
}

TEST_F(HomecomingTest, DISABLED_Pictures) {
  ComeBackWith(12, 10);
  Run(0.7);
  for (int shot = 0; shot < 9; ++shot) Save("flight-" + std::to_string(shot));
}

TEST_F(RoadTest, DISABLED_Pictures) {
  Tap("Home/Road");
  Save("road-start");
  Back();
  SetRoad(126, 95);
  AddFriend("Sam", 150);
  AddFriend("Kimberley", 90);
  for (std::string language : {"en", "ar", "de"}) {
    SetLanguage(language);
    Tap("Home/Road");
    SaveShapes("road-" + language);
    Back();
  }
  SetLanguage("en");
  Tap("Home/Road");
  TapStep(10);
  Save("road-hero");
  Back();
  // The last Back only closed the hero's explanation, so the road is open while its numbers
  // change.
  SetRoad(200, 160);
  Drag("Road/Steps", {-500, 0});
  TapStep(11);
  Collect();
  Save("road-unlocked");
  Back();
  Run(3);
  for (int drag = 0; drag < 9; ++drag) Drag("Road/Steps", {-800, 0});
  Save("road-end");
}

}  // namespace
}  // namespace game
