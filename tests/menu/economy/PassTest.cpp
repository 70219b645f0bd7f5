/*
 * Checks the battle pass and the key tokens that feed it, first as plain arithmetic and then on
 * the screen of a running game. SetPass writes keys and claimed tiers at the backend and syncs
 * them into the game; a test then opens the screen, taps cells, collects, and compares the game's
 * state with the backend's. Seasons end by moving the clock past their last moment, and refused,
 * lost or late answers are set up through the backend's trouble before the request they are meant
 * for. Such trouble has to be lifted again before later requests can go through.
 */
#include "Climber.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/storage/Files.h"
#include "menu/economy/pass/BattlePassItemVisualizer.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/economy/pass/KeyTokens.h"
#include "menu/shared/purchase/UIPurchasePopup.h"
#include "models/BattlePassTires.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/Title.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {
namespace {

TEST(PassArithmeticTest, KeysLeadAlongTheTiers) {
  BattlePass season;
  for (int keys : {5, 10, 20}) season.tires.Add({.keys = keys});
  // Without an extra tier the value stops at the last index: 25 keys still give 2, and no boost,
  // however large, has a next tier to reach.
  EXPECT_EQ(BattlePassTires::ProgressValue(season, 25), 2);
  EXPECT_FALSE(BattlePassTires::BoostReachesNext(season, 20, 30));
  // From here on an extra tier lies 10 keys past the last one, at 30.
  season.keysPerExtraTire = 10;
  season.extraTires.Add({});
  // Progress is the index of the reached tier plus the share of the way to the next: 12 keys are
  // past tier 1 (10 keys) by 2 of 10, so 1.2. Below the first tier it is -1, and past the extra
  // one it stays at 3. The counted keys do not stop there: 90 keys are 70 beyond the last regular
  // tier at 20.
  struct {
    int keys;
    float progress;
    int counted;
    bool canBoost;
  } cases[] = {{0, -1, 0, true},  {5, 0, 0, true},     {12, 1.2f, 2, false}, {15, 1.5f, 5, true},
               {20, 2, 0, false}, {25, 2.5f, 5, true}, {30, 3, 10, false},   {90, 3, 70, false}};
  for (auto [keys, progress, counted, canBoost] : cases) {
    EXPECT_FLOAT_EQ(BattlePassTires::ProgressValue(season, keys), progress) << keys;
    EXPECT_EQ(BattlePassTires::KeysBeyondReached(season, keys), counted) << keys;
    // The boost is 5 keys: from 15 it reaches the tier at 20, from 12 it ends at 17 and falls
    // short, and from 30 nothing is left to reach.
    EXPECT_EQ(BattlePassTires::BoostReachesNext(season, keys, 5), canBoost) << keys;
  }
}

TEST(PassArithmeticTest, DoublersCountTokensTwice) {
  constexpr int64_t kHour = 3'600'000;
  // Each doubler adds one to a token, as far as they go: 2 tokens with 3 doublers show 4, and the
  // most is 100 + 3. A recharge brings 10 tokens every 3 hours, so 40 tokens need 6 of them, 18
  // hours.
  struct {
    int tokens, doublers, shown, most, fullAfterHours;
  } cases[] = {
      {40, 0, 40, 100, 18}, {100, 0, 100, 100, -1}, {2, 3, 4, 103, 3}, {95, 500, 190, 200, 3}, {20, 0, 20, 100, 24}};
  for (auto [tokens, doublers, shown, most, fullAfterHours] : cases) {
    KeyTokens seen = KeyTokens::Of({.keyTokens = tokens, .lastKeyTokenRechargeUtc = kHour}, {}, doublers);
    // The last recharge was at hour 1, hence the one added. For full tokens, -1 turns this into 0,
    // which stands for no time at all.
    EXPECT_EQ(std::tuple(seen.shown, seen.shownMax, seen.fullUtc),
              std::tuple(shown, most, (fullAfterHours + 1) * kHour));
  }
  EXPECT_EQ(KeyTokens::NextRechargeUtc({}, {}), 0);
}

struct PassTest : Climber {
  BattlePassManager& Pass() { return *MenuManager::Inst()->battlePass; }
  static int Badge() { return NotificationTagManager::GetValue(NotificationTag::UnlockedBattlePassItems); }
  // Indices count from 0, and -1 means that nothing is claimed. Leaving out the premium index
  // means the pass is not owned; giving -1 means it is owned with nothing claimed yet.
  void SetPass(int keys, int claimedFree, std::optional<int> claimedPremium = {}) {
    AtBackend().currency.Set("KE", keys);
    BattlePassPlayerProgress& progress = *InfoAtBackend().battlePass;
    progress.claimedFreeIdx = claimedFree;
    progress.isPremium = claimedPremium.has_value();
    progress.claimedPremiumIdx = claimedPremium.value_or(-1);
    Sync();
  }
  void Open() {
    Tap("Home/Pass");
    Run(1);
  }
  // The number counts from 1 as the cells are named, so tier 14 is index 13 in the lists and in
  // the progress.
  void TapTier(const char* track, int number) { Tap(Format("{0}/item_{1}/Picture", track, number).View()); }
  // The notice is closed again, so that its text cannot satisfy the check for the next refusal.
  void ExpectRefusal(const char* track, int number, const char* reason) {
    TapTier(track, number);
    EXPECT_TRUE(Shows(reason)) << reason;
    UIPopup::Notification()->Close();
    Run(0.4);
  }
};
using PassTroubleTest = PassTest;
using KeyTokensTest = PassTest;

TEST_F(PassTest, TheSeasonEndsByTheBackendsClock) {
  MenuPlayer& kim = AddPlayer();
  // Only this player's clock goes 60 days ahead. If the screen counted by it, the two times would
  // differ.
  kim.In([now = Clock::UtcMs()] { Clock::SetUtc(now + 60 * tessel::kDay); });
  kim.Enter();
  kim.Tap("Home/Pass");
  Open();
  EXPECT_EQ(kim.TextOf("Season/Time"), TextOf("Season/Time"));
}

TEST_F(PassTest, TheQuestionClosesWithTheSeasonThatItSells) {
  Give({{"GE", 500}});
  Open();
  Tap("Season/Activate");
  Run(0.4);
  EXPECT_TRUE(Find("Purchase/Window"));
  // One millisecond past the end, and a single frame must be enough to close the window.
  Clock::SetUtc(Pass().Progress->utcValidUntil + 1);
  Frame();
  EXPECT_FALSE(UIPurchasePopup::Main()->IsOpen());
}

TEST_F(PassTest, FreeRewardsAreClaimedInOrderAndCountOnce) {
  std::vector<int> claimed;
  GameEvents::OnBattlePassItemClaimed->Add([&](bool, int index, const auto*) { claimed.push_back(index); });
  SetPass(22, -1);
  EXPECT_EQ(Badge(), 2);
  // The bar counts towards the first tier not yet claimed, which needs 5 keys, though 22 already
  // reach the second.
  EXPECT_EQ(TextOf("Home/Pass/Bar"), "<sprite name=key>22/5");
  Open();
  ExpectRefusal("Free", 2, "Claim previous item first.");
  ExpectRefusal("Free", 3, "#GetMoreKeysToUnlock");
  ExpectRefusal("Premium", 1, "#GetPassPassFirst");
  EXPECT_EQ(TextOf("Season/Next"), "Claim!");
  TapTier("Free", 1);
  Collect();
  EXPECT_EQ(CurrentScreen(), "Pass");
  EXPECT_EQ(Inventory().Coins, 200);
  ExpectRefusal("Free", 1, "Already claimed!");
  TapTier("Free", 2);  // a chest
  Collect();
  EXPECT_EQ(CurrentScreen(), "Pass");
  ExpectTrueBalances();
  bool isAnswered = false;
  Session().Client->Inventory->ClaimBattlePassItem.OnResponse.Add([&](const auto&) { isAnswered = true; });
  // The listener is added before this second claim of index 0. Its answer must arrive without
  // raising the claimed event again, so the list stays at two entries.
  Pass().ClaimBattlePassItem(false, 0);  // as another device of his has done already
  Await([&] { return isAnswered; });
  EXPECT_EQ(claimed, (std::vector{0, 1}));
  EXPECT_EQ(Badge(), 0);
  EXPECT_EQ(TextOf("Season/Next"), "2/15");
}

TEST_F(PassTest, TheBoughtPassOpensTheOtherTrack) {
  Give({{"GE", 500}, {"KE", 5}});
  Open();
  Tap("Season/Activate");
  Run(0.4);
  TapText("Buy");
  Collect();
  ExpectTrueBalances();
  // The same gift leaves 530 gems where the purchase fails, so the pass has taken 450.
  EXPECT_EQ(Inventory().Gems, 80);
  // Five keys reach the first tier on both tracks, and each track now counts one reward.
  EXPECT_EQ(Badge(), 2);
  Pass().uiElement->Show();
  Run(1);
  EXPECT_FALSE(Find("Season/Activate"));
  TapTier("Premium", 1);
  Collect();
  EXPECT_TRUE(Inventory().Heroes.Find("h_kangaroo")->IsUnlocked());
  EXPECT_TRUE(Pass().premium[0]->Claimed());
  EXPECT_TRUE(Pass().free[0]->ReadyToClaim());
}

TEST_F(PassTest, OwnedClothesArePassedOverAndTheReadyCellComesIntoView) {
  // The cells have been on screen once before the hat is owned, so they have to follow the change.
  Open();
  Back();
  Give({{"e_cowboy_hat", 1}});
  SetPass(1'325, 11);
  // Index 12 would be next after 11, but it is the hat he owns; it counts as claimed and only
  // index 13 is ready.
  EXPECT_EQ(Badge(), 1);
  Open();
  EXPECT_TRUE(Pass().free[12]->Claimed());
  // The arrow is hidden because the screen has opened at the ready cell; dragging back to the
  // start makes it appear.
  EXPECT_EQ(Find("Tiers/ToTheRight")->Get<CanvasGroup>()->alpha, 0);
  Drag("Tiers", {900, 0});
  EXPECT_EQ(Find("Tiers/ToTheRight")->Get<CanvasGroup>()->alpha, 1);
  EXPECT_EQ(Find("Tiers/ToTheLeft")->Get<CanvasGroup>()->alpha, 0);
  // Opening again brings the ready cell back into view, where it can be tapped.
  Back();
  Open();
  TapTier("Free", 14);
  // One claim moves the index from 11 to 13, past the owned one.
  Await([&] { return Info().battlePass->claimedFreeIdx == 13; });
}

TEST_F(PassTest, ABoostReachesAnExtraTierWhichIsClaimedOnTheFreeTrack) {
  // The boost adds 30 keys and the extra tier is reached at 3,720. From 3,565 it would end at
  // 3,595, so it is not offered; from 3,690 it arrives exactly.
  SetPass(3'565, 29);
  Open();
  EXPECT_FALSE(Find("Season/Boost"));
  SetPass(3'690, 29);
  Watch("Season/Boost");
  Await([&] { return Inventory().Keys == 3'720; });
  EXPECT_FALSE(Find("Season/Boost"));
  Tap("Extra/Picture");
  Collect();
  // Claiming the extra tier takes its 150 keys away, 3,720 - 150, which leaves him at the end of
  // the regular tiers.
  EXPECT_EQ(Inventory().Keys, 3'570);
  EXPECT_FALSE(Pass().extraItemsVisualizer->ReadyToClaim());
  ExpectTrueBalances();
}

TEST_F(PassTroubleTest, AnotherSeasonReplacesTheCells) {
  auto next = Shared<BattlePass>::Make(Copy(*Pass().Current));
  next->id = "next";
  next->tires.Resize(3);
  next->tires[0].free.id = "";
  // At 0 there is no extra tier, so its cell must disappear.
  next->keysPerExtraTire = 0;
  Title::BattlePasses->Value.Add(next);
  SetPass(20, -1);
  Open();
  // Only the game's copy is switched to the other season, so the listeners have to be told by
  // hand.
  Info().battlePass->battlePassId = "next";
  Session().User->Data.RaiseOnUpdated();
  EXPECT_EQ(Pass().free.Count(), 3);
  EXPECT_TRUE(Pass().free[1]->ReadyToClaim());
  EXPECT_EQ(Badge(), 1);
  EXPECT_FALSE(Find("Tiers/Extra"));
  // An id that no season has must clear the screen and the badge instead of leaving the former
  // cells.
  Info().battlePass->battlePassId = "unknown";
  Session().User->Data.RaiseOnUpdated();
  Run(0.5);
  EXPECT_TRUE(Shows("#no_season"));
  EXPECT_EQ(Badge(), 0);
}

// What he had reached is given to him then, and his keys go.
TEST_F(PassTroubleTest, ASeasonThatEndsBeforeHisEyesGivesWayToTheNext) {
  SetPass(20, -1);
  // The season ends twice: first with the screen open, then while he is at home and opens it
  // afterwards.
  for (bool isOpen : {true, false}) {
    const Text former = Pass().Current->id;
    const int64_t end = Info().battlePass->utcValidUntil;
    if (isOpen) {
      Clock::SetUtc(end - 2 * 3'600'000);
      Open();
      const Text early = TextOf("Season/Time");
      Clock::SetUtc(end - 3'600'000);
      Run(1.5);
      EXPECT_NE(TextOf("Season/Time"), early);
      // The refusal keeps the next season from coming at once, so that the state between the two
      // can be checked.
      Backend().trouble.refused = 1;
    }
    Clock::SetUtc(end + 1'000);
    if (isOpen) {
      Run(1.5);
      EXPECT_TRUE(Shows("#no_season"));
      EXPECT_FALSE(Find("Season/Activate") || Find("Free/item_1"));
      Backend().trouble = {};
    } else {
      ExpectLine("Time range is not found!");
      Open();
    }
    // The new season and the emptied keys are awaited together, since the checks below need both.
    Await([&] { return Pass().Current->id != former && Inventory().Keys == 0; });
    EXPECT_TRUE(Find("Season/Activate"));
    EXPECT_FALSE(Pass().free[0]->ReadyToClaim());
    EXPECT_EQ(Badge(), 0);
    if (isOpen) Collect();  // a chest
    ExpectTrueBalances();
    Back();
  }
}

TEST_F(PassTroubleTest, APurchaseThatArrivesAfterTheSeasonBuysNoPassForTheNext) {
  Give({{"GE", 500}});
  // Buys the pass once on its own screen and once in the shop, with the season ending in between
  // each time.
  for (bool isInShop : {false, true}) {
    if (isInShop) {
      Tap("Home/Shop");
      Run(0.5);
      ScrollTo("Boosters/b_premium_battle_pass");
      Tap("b_premium_battle_pass/Buy");
    } else {
      ExpectLine("Time range is not found!");  // as the screen comes back, until the next season is there
      Open();
      Tap("Season/Activate");
    }
    Run(0.4);
    const int64_t end = Info().battlePass->utcValidUntil;
    // The delay must be set before the tap and the clock moved after it, so that the request
    // leaves in the old season and is answered in the next.
    Backend().trouble.delay = 1;
    TapText("Buy");
    Clock::SetUtc(end + 1'000);
    Await([&] { return Shows("The offer is another one now."); });
    Await([&] { return Inventory().Gems == 530; });
    EXPECT_FALSE(InfoAtBackend().battlePass->isPremium);
    Backend().trouble = {};
    // The next round reads the season's end from here, so the game must have the new one first.
    Await([&] { return Info().battlePass->utcValidUntil > end; });
    Run(4);
    Back();
    Run(0.4);
  }
}

TEST_F(PassTroubleTest, WhoComesBackInTheNextSeasonSeesWhatTheLastOneHasLeftHim) {
  const std::filesystem::path folder = Files::DataFolder() / "kim";
  MenuPlayer* kim = &AddPlayer(folder);
  kim->Enter();
  Backend().Transact("some keys", [&, id = kim->In([] { return LocalPlayerInfo::PlayerID(); })] {
    Backend().users.Find(id)->inventory->currency.Set("KE", 5);
    return true;
  });
  // The pointer is dead after this. A new player on the same folder takes up the same account.
  RemovePlayer(*kim);
  const int64_t later = Info().battlePass->utcValidUntil + tessel::kDay;
  Clock::SetUtc(later);
  kim = &AddPlayer(folder);
  // Set before the launch, so that he starts with the later time. His 5 keys had reached the first
  // tier, whose 100 coins he is now shown.
  kim->In([=] { Clock::SetUtc(later); });
  kim->Launch();
  kim->AwaitMenu();
  Await([&] { return bool(kim->Find("Reward/Item")); });
  EXPECT_EQ(kim->TextOf("Reward/Item/Amount"), "+100");
  EXPECT_EQ(kim->In([] { return TesselManager::Inst()->Inventory->Coins.Value; }), 100);
}

TEST_F(PassTroubleTest, WhatASeasonsEndGivesHimIsShownOnceAndCountsThen) {
  // He owns the pass and has claimed nothing on either track, so the end of the season owes him
  // rewards from both.
  SetPass(20, -1, -1);
  const int coins = Inventory().Coins;
  Clock::SetUtc(Info().battlePass->utcValidUntil + 1'000);
  Sync();
  Await([&] { return IsPresenting(); });
  EXPECT_EQ(Inventory().Coins, coins) << "until he has seen them";
  const auto shown = MenuManager::Inst()->rewardManager->Current->items;
  for (const char* won : {"CO", "h_kangaroo"})
    EXPECT_TRUE(shown.Find([&](const auto& item) { return item->id == won; })) << won;
  EXPECT_FALSE(Inventory().Heroes.Find("h_kangaroo")->IsUnlocked());
  Collect();
  EXPECT_GT(Inventory().Coins, coins);
  ExpectTrueBalances();
  // A second fetch must not present the same rewards again.
  Sync();
  Run(1);
  EXPECT_FALSE(IsPresenting());
}

TEST_F(PassTroubleTest, ALateAnswerIsStillPresented) {
  SetPass(5, -1);
  Open();
  // The answer takes longer than the game is willing to wait: he is sent home with an error, and
  // the reward is presented once it does arrive.
  Backend().trouble.delay = 12;
  TapTier("Free", 1);
  Run(0.4);
  EXPECT_EQ(CurrentScreen(), "Processing");
  Await([&] { return CurrentScreen() == "Home"; });
  Backend().trouble = {};
  CloseError();
  Collect();
  EXPECT_EQ(Inventory().Coins, 200);
}

TEST_F(PassTroubleTest, RefusedAndLostAnswersLeaveWhatIsTrue) {
  Give({{"GE", 500}, {"KE", 5}});
  Open();
  RefuseOnce();
  TapTier("Free", 1);
  CloseError();
  EXPECT_EQ(CurrentScreen(), "Pass");
  EXPECT_TRUE(Pass().free[0]->ReadyToClaim());

  Tap("Season/Activate");
  Run(0.4);
  RefuseOnce();
  TapText("Buy");
  CloseError();
  // The refused purchase must leave the gems untouched.
  Await([&] { return Inventory().Gems == 530; });

  Backend().trouble.lost = 1;
  TapTier("Free", 1);
  // The backend has made the claim but its answer is lost, so only the backend can show that it
  // went through. The game must still present the reward and mark the cell.
  Await([&] { return InfoAtBackend().battlePass->claimedFreeIdx == 0; });
  Backend().trouble = {};
  Collect();
  EXPECT_TRUE(Pass().free[0]->Claimed());
  EXPECT_EQ(Inventory().Coins, 200);
}

TEST_F(KeyTokensTest, AnAdvertisementRefillsThemUnlessItFails) {
  EXPECT_FALSE(Find("Tokens/Refill"));
  InfoAtBackend().keyTokens = 0;
  Sync();
  EXPECT_TRUE(Shows("#key_tokens_recharging"));
  auto allowRefillFrom = [&](int64_t utc) {
    Backend().users.Find(LocalPlayerInfo::PlayerID())->nextRefillUtc = utc;
    Sync();
  };
  // Half an hour ahead, so the backend refuses the refill although the advertisement was watched.
  allowRefillFrom(Clock::UtcMs() + 1'800'000);
  ExpectLine("too early");
  Watch("Tokens/Refill");
  CloseError();
  allowRefillFrom(0);
  Watch("Tokens/Refill");
  Await([&] { return Info().keyTokens == 50; });
  EXPECT_EQ(TextOf("Tokens/Bar"), "<color=#FFF>50</color><color=#AAA>/100</color>");
  SetLanguage("ar");
  // The characters are stored back to front: 001/ is /100 and 05 is 50.
  EXPECT_EQ(TextOf("Tokens/Bar"), "<color=#AAA>001/</color><color=#FFF>05</color>") << "it is read from the right";
  EXPECT_FALSE(Find("Tokens/Refill"));
}

TEST_F(KeyTokensTest, ADueRechargeCountsOnceAndIsConfirmed) {
  InfoAtBackend().keyTokens = 40;
  Sync();
  // Makes the last recharge three hours and the given time old, in the game's copy only. The three
  // refreshes would add 30 tokens if one due recharge could count more than once.
  auto lastRecharge = [&](int64_t overdue) {
    Info().lastKeyTokenRechargeUtc = TesselTime::ServerUtc() - 180 * 60'000 - overdue;
    for (int refresh = 0; refresh < 3; ++refresh) Inventory().Boosters.RaiseOnUpdated();
  };
  lastRecharge(9'000);
  EXPECT_EQ(Info().keyTokens, 40);
  // The game allows ten seconds of grace: 9,000 ms overdue changes nothing, 10,000 ms adds the 10
  // tokens.
  lastRecharge(10'000);
  EXPECT_EQ(Info().keyTokens, 50);
  Await([&] { return Info().keyTokens == 40; });  // the backend knows better
}

// Runs only when disabled tests are asked for. It saves the home bar and the pass in three
// languages, then both ends of the track, and expects nothing.
TEST_F(PassTest, DISABLED_Pictures) {
  InfoAtBackend().keyTokens = 0;
  SetRoad(65, 50);
  SetPass(72, 2);
  for (std::string language : {"ar", "en", "de"}) {
    SetLanguage(language);
    SaveShapes("pass-home-" + language);
    Open();
    Run(2);
    SaveShapes("pass-" + language);
    Back();
  }
  SetLanguage("en");
  SetPass(3'700, 29, 20);
  Open();
  Run(2);
  Save("pass-premium");
  for (int drag = 0; drag < 4; ++drag) Drag("Tiers", {-600, 0});
  Save("pass-end");
  SetPass(3, -1);
  for (int drag = 0; drag < 12; ++drag) Drag("Tiers", {600, 0});
  Save("pass-start");
}

}  // namespace
}  // namespace game
