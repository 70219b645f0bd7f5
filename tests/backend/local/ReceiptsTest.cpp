/*
 * Checks that a request sent again with the same receipt is answered again but not carried out
 * again. ExpectOneDeed loses the answer, restarts the backend and asks twice more, comparing the
 * player's whole state as text. The other tests show where a receipt ends: it belongs to one
 * player, is forgotten after Receipts::kKept newer ones from the same device, and isn't kept for a
 * refusal. The fixture first gives the player a hero and plenty to spend, since a deed that is
 * refused would change nothing.
 */
#include "backend/local/BackendWorld.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {
namespace {

struct ReceiptsTest : BackendWorld {
  ReceiptsTest() {
    Heroes();
    for (auto [id, amount] : {std::pair("CO", 9'000), {"GE", 9'000}, {"c_cardboard", 9}, {"card_panda", 900}})
      Belongings::Give(Inventory(), {id, amount});
  }
  void Heroes() { game.Get(ChooseInitialHeroRequest{.heroId = "h_panda", .receipt = "first hero"}); }
  int Count(const Text& id) { return Belongings::Count(Inventory(), id); }
  // All that the player has and has done.
  std::string State() {
    // Looked up anew on each call, because Restart replaces the backend and a reference from
    // before would dangle.
    const LocalUser& user = *backend->users.Look(game.Id());
    return (ToJson(user.inventory) + ToJson(user.data) + ToJson(user.matchReward) + ToJson(user.chestBonuses)).Str();
  }
  // The answer is lost, and the backend is killed after the deed.
  template <class TRequest>
  void ExpectOneDeed(TRequest request) {
    SCOPED_TRACE(ClassOf<TRequest>().name);
    // One receipt for each kind of request: if the backend compared receipts alone, the second
    // kind would pass for a repetition and change nothing, and the check that the state differs
    // would fail.
    request.receipt = "the same for all kinds";
    std::string before = State();
    // Just one answer is lost: the caller sees an error although the deed is done, which is why
    // the state must differ afterwards.
    backend->trouble.lost = 1;
    EXPECT_TRUE(game.Ask(request).IsError());
    std::string after = State();
    EXPECT_NE(before, after);
    Restart();
    // The repeated answer must have content too, as the player has not yet seen what he got.
    for (int time = 0; time < 2; ++time) EXPECT_NE(ToJson(game.Get(request)), "{}");
    EXPECT_EQ(State(), after);
  }
};

TEST_F(ReceiptsTest, WhateverPaysOutOrCostsIsDoneOnceThoughItsAnswerIsLostWithTheBackend) {
  Heroes();  // which must not be refused
  Inventory().heroes.First()->trophy = 20;
  ExpectOneDeed(UnlockHeroRequest{.heroId = "h_penguin"});
  ExpectOneDeed(UpgradeHeroRequest{.heroId = "h_panda"});
  ExpectOneDeed(OpenChestRequest{.chestId = "c_cardboard"});
  // This chest is opened only for its bonus items, which the next request has to name.
  auto bonus = game.Get(OpenChestRequest{.chestId = "c_cardboard"}).bonusItems;
  ExpectOneDeed(ClaimBonusRequest{.token = Token::GE, .bonusItems = bonus});
  ExpectOneDeed(GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 2, .rewardKeys = 5, .rewardCoins = 5});
  ExpectOneDeed(DoubleMatchRewardRequest{.reward = {Shared<TheoreticalItem>::Make("CO", 5)}});
  ExpectOneDeed(RefillKeyTokensRequest());
  ExpectOneDeed(BoostBattlePassRequest());
  ExpectOneDeed(ClaimBattlePassItemRequest());
  ExpectOneDeed(ClaimTrophyRoadItemRequest());
  ExpectOneDeed(
      ClaimMissionRewardRequest{.trackerId = "add_x_friends", .rewards = {Shared<TheoreticalItem>::Make("CO", 5)}});
  ExpectOneDeed(PurchaseItemRequest{.storeShelf = "CHESTS", .storeId = 102});
  ExpectOneDeed(PurchaseWheelspinRequest{.token = Token::GE});

  // A reward for a referred player needs one, so a second player enters and names the first as his
  // referrer.
  Game invited("invited");
  Enter(invited);
  invited.Get(SetReferrerRequest{.referrerUserId = game.Id()});
  ExpectOneDeed(ClaimReferredUserRewardRequest{.referredUserId = invited.Id()});

  PostLeaderboardScoreRequest score{.name = "main", .entityId = game.Id(), .score = 99};
  for (const char* type : {"global:daily", "global:mvp"}) score.type = type, game.Get(score);
  GetLeaderboardRequest board{.type = "global:daily", .name = "main"};
  // Both versions are read before the clock moves, as the rewards are claimed for boards that are
  // over. One second past the reset of the longer one ends both.
  int day = game.Get(board).version;
  board.type = "global:mvp";
  auto season = game.Get(board);
  Clock::SetUtc(season.nextResetUTC + 1'000);
  game.LogIn();
  ExpectOneDeed(ClaimDailyLeaderboardRewardRequest{.version = day});
  ExpectOneDeed(ClaimMVPLeaderboardRewardRequest{.version = season.version});
}

TEST_F(ReceiptsTest, EachPlayerHasHisOwnAndTheLastTwentyCount) {
  Game other("other");
  Enter(other);
  int coins = Count("CO");
  auto claim = [](Game& who, Text receipt) {
    return who.Ask(ClaimMissionRewardRequest{
        .trackerId = "add_x_friends", .rewards = {Shared<TheoreticalItem>::Make("CO", 1)}, .receipt = receipt});
  };
  // Both players use the receipt "0" and both are paid: the other one then has 101 coins, the last
  // of them from this claim.
  claim(game, "0"), claim(other, "0");
  EXPECT_EQ(Belongings::Count(*backend->users.Look(other.Id())->inventory, "CO"), 101);
  // With "0" from above these make kKept receipts, so "0" is the oldest one still remembered and
  // asking for it again pays nothing.
  for (int number = 1; number < Receipts::kKept; ++number) claim(game, ToText(number));
  claim(game, "0");
  EXPECT_EQ(Count("CO"), coins + Receipts::kKept);
  // The new receipt pushes out "0", so both claims pay, which makes two coins more.
  claim(game, "one more"), claim(game, "0");
  EXPECT_EQ(Count("CO"), coins + Receipts::kKept + 2) << "it is forgotten";
  EXPECT_EQ(claim(game, std::string(limits::kName + 1, 'x')).Error().code, int(ErrorCode::BadRequest));
  for (int time = 0; time < 2; ++time) claim(game, "");
  EXPECT_EQ(Count("CO"), coins + Receipts::kKept + 4) << "without one each is a deed of its own";
}

TEST_F(ReceiptsTest, WhatIsDoneOnOneDeviceDoesNotPushOutWhatAnotherMayAskAgain) {
  game.Get(LinkGooglePlayGamesServicesRequest{.playGamesId = "kim"});
  Game tablet("tablet");
  ASSERT_TRUE(tablet.Connect(*backend));
  LogInWithGooglePlayGamesServicesRequest request;
  request.playGamesId = "kim";
  request.deviceId = "tablet";
  tablet.Get(Game::Signed(request));
  // The level in the request is the one the player saw when he asked. Once the hero is above level
  // 0, a new receipt with this level is refused, while the old receipt still gets its old answer.
  auto upgrade = [](Game& who, const Text& receipt) {
    return who.ErrorOf(UpgradeHeroRequest{.heroId = "h_panda", .receipt = receipt, .level = 0});
  };
  EXPECT_EQ(upgrade(tablet, "before it slept"), 0);
  // As many receipts as are kept, but from the phone. The tablet's must outlive them, or its
  // repeated upgrade would not return 0.
  for (int number = 0; number < Receipts::kKept; ++number)
    game.Get(ClaimMissionRewardRequest{.trackerId = "add_x_friends", .rewards = Fresh, .receipt = ToText(number)});
  int coins = Count("CO");
  EXPECT_EQ(upgrade(tablet, "before it slept"), 0);
  EXPECT_EQ(Count("CO"), coins);
  EXPECT_EQ(upgrade(game, "another"), int(ErrorCode::Forbidden)) << "he was asked for the price of the former level";
}

TEST_F(ReceiptsTest, ARefusalKeepsNone) {
  Inventory().currency["GE"] = 0;
  // The same receipt is used before and after the gems arrive. Had the refusal been remembered,
  // the second try would get it again.
  UnlockHeroRequest request{.heroId = "h_penguin", .receipt = "hero"};
  EXPECT_EQ(game.ErrorOf(request), int(ErrorCode::Forbidden));
  Inventory().currency["GE"] = 900;
  EXPECT_EQ(game.ErrorOf(request), 0);
  EXPECT_EQ(Count("h_penguin"), 1);
}

}  // namespace
}  // namespace game::tessel
