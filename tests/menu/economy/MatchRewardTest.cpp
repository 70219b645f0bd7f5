/*
 * Plays matches to their end and checks what the result screen pays out, and how its offer to
 * double the reward behaves when it is bought with gems, watched for, refused or left behind. The
 * fixture enters with gems to spend; WinAMatch carries the player to the earnings screen, a test
 * acts on the offer there, and Leave brings him back to the menu, from where the next match can
 * start. What the screen shows is compared with the inventory, the last recorded reward and the
 * backend's balances.
 */
#include "Shopper.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "match/session/MatchHost.h"
#include "menu/economy/result/RateMatchResultUI.h"
#include "missions/MissionManager.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/Title.h"
#include "support/Words.h"
#include "telemetry/ads/AdManager.h"

namespace game {
namespace {

struct MatchRewardTest : Shopper {
  void SetUp() override {
    Enter();
    Give({{"GE", 30}});
    // Off by default, so that only a test which raises it meets the rating question.
    Title::Settings->Other.Value->askToRateTheMatchChance = 0;
  }

  // As its best player, up to the screen of what it has earned.
  void WinAMatch() {
    // Taken before the match starts: the wait at its end then lasts until the reward is in the
    // inventory, not just until the button is there.
    const int coins = Inventory().Coins;
    MatchHost::Inst()->StartMatch("brawl");
    Await(
        [] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
    Run(6);
    PlayerData::FindById(LocalPlayerInfo::PlayerID())->SetScore(9);
    ModeManagerBase::Inst()->FinishMatch();
    Await([&] { return Find("Result/Continue") && Inventory().Coins > coins; });
    Tap("Result/Continue");
    Run(1.1);
  }
  // Returned by value, so what a test keeps from before the doubling does not change with it. A
  // match has to be finished first.
  static PlayerReward Earned() { return **FinalResultUI::lastReward; }
  void Leave() {
    Tap("Earnings/Exit");
    Await([&] { return MenuManager::IsReady->Value; });
  }
};

// Each is a suite of its own, so that they run side by side.
using MatchRewardAdTest = MatchRewardTest;
using MatchRewardTroubleTest = MatchRewardTest;

TEST_F(MatchRewardTest, GemsDoubleItUpToTheLimitsAndTheRatingLeavesWithHim) {
  Title::Settings->Other.Value->askToRateTheMatchChance = 1.1f;
  // The limit goes to the game, which shows 7, and to the backend as well, because the balances of
  // both are compared later.
  Title::Settings->Progress.Value->bonusLimits.coinsLimit = Backend().rules.progress.bonusLimits.coinsLimit = 7;
  ClaimRoadUpTo(50);
  MissionContainer& day = *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS];
  // It stands at 1 of 3 wins, so the match moves it by one, which the screen shows as +1.
  day.collection->missions = {FromJson<Shared<tessel::Mission>>(
      R"({"id": 1, "tracker": "win_x_matches", "descriptionKey": "mission_win_x_matches", "target": 3, "progress": 1})")};
  day.Commit();
  WinAMatch();
  const PlayerReward before = Earned();
  const int gems = Inventory().Gems;
  EXPECT_EQ(TextOf("Own/Coins"), "+" + ToText(before.coins));
  EXPECT_TRUE(Find("Earnings/Best") && Shows("Victory!") && Shows(Words("mission_win_x_matches", 3)));
  EXPECT_EQ(TextOf("Earnings/Gain/Delta"), "+1");
  EXPECT_EQ(TextOf("Offer/Item/Amount"), "7");
  EXPECT_FALSE(day.IsModified());
  Save("match-reward");

  Tap("Offer/Buy");
  TapText("Buy");
  EXPECT_TRUE(Find("Offer/Claimed") && !Find("Offer/Buy") && !Find("Offer/Watch"));
  Await([&] { return Earned().coins > before.coins; });
  Run(4);  // longer than the match keeps its connection
  EXPECT_EQ(TextOf("Own/Coins"), "+" + ToText(before.coins + 7));
  // Coins grow by the limit of 7, keys double in full and trophies stay. The gems lose the price
  // of 10 and gain what the match had brought once more.
  EXPECT_EQ(Earned().keys, 2 * before.keys);
  EXPECT_EQ(Earned().trophies, before.trophies);
  EXPECT_EQ(Inventory().Gems, gems - 10 + before.gems);
  ExpectTrueBalances();

  float rating = -1;
  GameEvents::OnMatchRated->Add([&](const MatchResultMessage*, float value) { rating = value; });
  for (auto [value, word] : {std::pair(0.125f, "#rate_awful"), {0.625f, "#rate_okay"}}) {
    Find("Rating/Slider")->Get<Slider>()->SetValue(value);
    EXPECT_EQ(TextOf("Rating/Words"), Words(word));
  }
  Tap("Rating/Good");
  Leave();
  EXPECT_EQ(rating, 1);
}

TEST_F(MatchRewardAdTest, PaysThoughHeLeavesAtOnce) {
  GameEvents::OnMatchRated->Add([](const MatchResultMessage*, float) { ADD_FAILURE() << "nobody has rated it"; });
  WinAMatch();
  const int coins = Inventory().Coins, gems = Inventory().Gems;
  Watch("Offer/Watch");
  Await([&] { return !Find("Offer/Buy"); });
  // He goes as soon as the offer is gone, without waiting for the coins, which must still arrive.
  Leave();
  Await([&] { return Inventory().Coins > coins; });
  ExpectTrueBalances();
  EXPECT_GE(Inventory().Gems, gems);
}

TEST_F(MatchRewardAdTest, InterstitialsBeginWithTheFourthMatch) {
  Interstitial& slot = AdManager::Inst()->Service->Interstitial();
  // With 2 finished already, the rounds play the third and the fourth match; only the fourth is
  // expected to fill match_end.
  MatchEventsHistory::MatchesFinished.SetValue(2);
  for (const char* placement : {"", "match_end"}) {
    // Lifts the pause between showings, so that the count of matches decides.
    slot.SetNextShowTime(0);
    Await([&] { return bool(slot.IsAvailable); });
    WinAMatch();
    Run(0.5);
    EXPECT_EQ(slot.Placement.Str(), placement);
    Leave();
  }
}

TEST_F(MatchRewardAdTest, NoInterstitialComesToWhoWatchesToDoubleHisReward) {
  Interstitial& slot = AdManager::Inst()->Service->Interstitial();
  // Well past the fourth match, so the count is no reason for the interstitial to stay away.
  MatchEventsHistory::MatchesFinished.SetValue(9);
  Await([&] { return bool(slot.IsAvailable); });
  WinAMatch();
  Watch("Offer/Watch");
  Run(4);
  EXPECT_TRUE(slot.Placement.IsEmpty());
  EXPECT_TRUE(slot.IsAvailable);
  Leave();
}

TEST_F(MatchRewardTroubleTest, ARefusalOffersItAgainAndALostAnswerHeals) {
  // This changes the backend only, so the game's own copy is emptied separately below. Without
  // tokens the match earns no keys.
  Backend().Transact("a long day", [&] {
    Backend().users.Find(LocalPlayerInfo::PlayerID())->data->playerInfo->keyTokens = 0;
    return true;
  });
  Session().User->Data.Value->playerInfo->keyTokens = 0;
  WinAMatch();
  EXPECT_TRUE(Find("Earnings/Tokens") && !Find("Own/Keys"));
  const int gems = Inventory().Gems, coins = Inventory().Coins;
  RefuseNextRequest();
  Tap("Offer/Buy");
  TapText("Buy");
  Await([&] { return bool(Find("Offer/Buy")); });
  TapText("Ok");
  EXPECT_FALSE(Find("Offer/Claimed"));
  ExpectTrueBalances();
  EXPECT_EQ(Inventory().Gems, gems);

  Backend().trouble.lost = 1;
  Tap("Offer/Buy");
  TapText("Buy");
  // The answer is lost but the purchase is carried out, so the wait has to look at the backend's
  // coins instead of the inventory.
  Await([&] { return AtBackend().currency["CO"] > coins; });
  Backend().trouble.lost = 0;
  ExpectTrueBalances();
  Leave();
}

TEST_F(MatchRewardTest, DISABLED_Pictures) {
  Title::Settings->Other.Value->askToRateTheMatchChance = 1.1f;
  Title::Settings->Ads.Value->claimBonusRewardTimer = 100;
  Give({{"b_key_doubler", 50}});
  ClaimRoadUpTo(50);
  for (const char* language : {"en", "ar"}) {
    SetLanguage(language);
    WinAMatch();
    Run(1);
    SaveShapes(std::string("match-reward-") + language);
    Leave();
  }
}

}  // namespace
}  // namespace game
