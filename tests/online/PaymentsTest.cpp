/*
 * Puts requests that pay out or take a price through lost, late and refused answers and through
 * restarts of the backend or the game, and checks that each takes effect once. The fixture changes
 * the player directly at the local backend, fetches the result into the game, and compares both
 * sides at the end. One group of tests sends requests with a held price; the other follows match
 * rewards and advertisement views that must outlast the game.
 */
#include "backend/client/modules/Payments.h"

#include "backend/client/modules/AdViews.h"
#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Leaderboards.h"
#include "engine/storage/Preferences.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

using tessel::Belongings;

struct PaymentsTest : OnlineTest {
  PaymentsTest() {
    ChangePlayer([](tessel::LocalUser& user) {
      for (auto [id, amount] :
           {std::pair("h_panda", 1), {"CO", 9'000}, {"GE", 9'000}, {"c_cardboard", 9}, {"card_panda", 900}})
        Belongings::Give(*user.inventory, {id, amount});
      // The trophy counts expected below, 27, 23, 45 and 25, are this 20 plus what was earned.
      user.inventory->heroes.First()->trophy = 20;
    });
  }

  tessel::LocalUser& Player() { return *Backend().users.Find(kim.id); }
  void ChangePlayer(const std::function<void(tessel::LocalUser&)>& change) {
    Backend().Transact("a head start", [&] { return change(Player()), true; });
    tessel::CombinedDataParams wanted;
    wanted.userData = wanted.userInventory = true;
    // Brings the game level with the backend, whose records were changed directly; a test would
    // otherwise start from old balances.
    kim->User->FetchCombinedData(wanted);
    Settle();
  }
  // Compares the game with the backend rather than with fixed numbers, so it holds whatever a
  // chest happened to contain.
  void ExpectTrueBalances() {
    for (const char* id : {"CO", "GE", "KE", "c_cardboard", "c_wooden", "card_panda"})
      EXPECT_EQ(kim->Inventory->GetItemAmount(id), Belongings::Count(*Player().inventory, id)) << id;
    EXPECT_EQ(ToJson(kim->User->Data.Value->playerInfo), ToJson(Player().data->playerInfo));
  }
  void Earn(int trophies) {
    kim->Client->Inventory->GrantMatchReward.Insist({.heroId = "h_panda", .trophies = trophies, .rewardCoins = 5});
  }
  int Trophies() { return Belongings::Trophies(*Player().inventory); }

  OnlinePlayer& kim = AddPlayer("Kim");
};

enum class Trouble { Lost, Killed, Late, Refused };
// Indexed by the value of Trouble to name the test cases, so both lists must keep the same order.
constexpr const char* kTroubles[] = {"Lost", "Killed", "Late", "Refused"};

// Each request that pays out or takes a price, through each trouble.
struct EveryPaymentTest : PaymentsTest, testing::WithParamInterface<Trouble> {
  void Begin() {
    Trouble trouble = GetParam();
    Backend().trouble = {.delay = trouble == Trouble::Late ? 17.0 : 0,
                         .refused = trouble == Trouble::Refused,
                         .lost = trouble == Trouble::Lost || trouble == Trouble::Killed};
  }

  // Sends one request through the current trouble and counts arrivals at the server, answers and
  // refusals. There must be exactly one answer or, under Refused, exactly one refusal, and nothing
  // may be left under way.
  template <class TRequest>
  void Try(tessel::CloudRequest<TRequest> tessel::UserInventory::*operation, TRequest request) {
    SCOPED_TRACE(ClassOf<TRequest>().name);
    const int gems = kim->Inventory->Gems;
    int answers = 0, refusals = 0, deeds = 0;
    Backend().server.Messages.AddListener(ClassOf<TRequest>(), &Backend(), [&](int, const tessel::AnyMessage&) {
      // Lifts the trouble once the first request has arrived, so that a repeat can be answered.
      // Under Refused the refusal is the outcome awaited, so it stays in force until heard.
      if (deeds++ == 0 && GetParam() != Trouble::Refused) Backend().trouble = {};
    });
    Begin();
    kim.In([&] {
      // The same 10 gems are held for each request, whatever it costs at the backend. The game
      // must show them gone at once and, in the end, the backend's own figure.
      tessel::HeldPrice price = TesselManager::Inst()->Inventory->Pay({"GE", 10});
      (TesselManager::Inst()->Client->Inventory.get()->*operation)
          .Execute(
              request, [&](const auto&) { ++answers; }, [&](const tessel::ErrorResponse&) { ++refusals; }, price);
    });
    EXPECT_EQ(kim->Inventory->Gems, gems - 10);
    if (GetParam() == Trouble::Refused) kim.ExpectLine("Refused");
    if (GetParam() == Trouble::Killed) {
      // The restart waits for the arrival, or this would only try a request that never reached the
      // backend.
      Await([&] { return deeds > 0; });
      RestartBackend();
    }
    Await([&] { return answers + refusals > 0; });
    Backend().trouble = {};
    // Leaves time for a second answer, which would raise the count above 1 and fail the check.
    Run(2);
    EXPECT_EQ(answers, GetParam() != Trouble::Refused);
    EXPECT_EQ(refusals, GetParam() == Trouble::Refused);
    EXPECT_FALSE(kim->Client->Payments->AreUnderWay());
    ExpectTrueBalances();
  }
};
INSTANTIATE_TEST_SUITE_P(, EveryPaymentTest,
                         testing::Values(Trouble::Lost, Trouble::Killed, Trouble::Late, Trouble::Refused),
                         [](const auto& info) { return std::string(kTroubles[int(info.param)]); });

TEST_P(EveryPaymentTest, IsAnsweredOnceAndLeavesTheTrueBalances) {
  using namespace tessel;
  using Operations = tessel::UserInventory;
  Try(&Operations::UnlockHero, UnlockHeroRequest{.heroId = "h_penguin"});
  Try(&Operations::UpgradeHero, UpgradeHeroRequest{.heroId = "h_panda"});
  Try(&Operations::OpenChest, OpenChestRequest{.chestId = "c_cardboard"});
  // The backend's records are set first, because the next two requests quote them back from
  // Player().
  ChangePlayer([](LocalUser& user) {
    user.chestBonuses = {{Shared<TheoreticalItem>::Make("CO", 7)}};
    user.matchReward = {Shared<TheoreticalItem>::Make("CO", 5)};
  });
  Try(&Operations::ClaimBonus, ClaimBonusRequest{.token = Token::GE, .bonusItems = Player().chestBonuses.First()});
  Try(&Operations::DoubleMatchReward, DoubleMatchRewardRequest{.reward = Player().matchReward});
  Try(&Operations::GrantMatchReward, GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 2, .rewardCoins = 5});
  ChangePlayer([](LocalUser& user) { user.data->playerInfo->keyTokens = 0; });
  Try(&Operations::RefillKeyTokens, RefillKeyTokensRequest());
  Try(&Operations::BoostBattlePass, BoostBattlePassRequest());
  Try(&Operations::ClaimBattlePassItem, ClaimBattlePassItemRequest());
  Try(&Operations::ClaimTrophyRoadItem, ClaimTrophyRoadItemRequest());
  Try(&Operations::ClaimMissionReward,
      ClaimMissionRewardRequest{.trackerId = "add_x_friends", .rewards = {Shared<TheoreticalItem>::Make("CO", 5)}});
  Try(&Operations::BuyMission, BuyMissionRequest{.token = Token::GE});
  Try(&Operations::PurchaseItem, PurchaseItemRequest{.storeShelf = "CHESTS", .storeId = 102});
  Try(&Operations::PurchaseWheelspin, PurchaseWheelspinRequest{.token = Token::GE});
  Try(&Operations::ClaimReferredUserReward, ClaimReferredUserRewardRequest{.referredUserId = kim.id});
}

// ---- What he has earned

using OwedTest = PaymentsTest;

TEST_F(OwedTest, OutlastsRefusalsAndTheGameAndIsComplainedOfOnce) {
  Backend().trouble.refused = 1;
  kim.ExpectLine("Refused");
  Earn(3);
  Earn(4);
  Run(11);
  kim.Quit();
  Backend().trouble = {};
  kim.Launch();
  Settle();
  EXPECT_EQ(Trophies(), 27);
  EXPECT_FALSE(kim.In([] { return Preferences::Has("owed_rewards"); }));
  ExpectTrueBalances();
}

TEST_F(OwedTest, IsPaidOnceThoughTheGameEndsBeforeTheAnswer) {
  Backend().trouble.lost = 1;
  Earn(3);
  // Waits until the backend has paid, 20 and 3 making 23, while its answer is lost. Of the two
  // launches that follow, the first may send the reward again and the second shows that it was
  // settled.
  Await([&] { return Trophies() == 23; });
  kim.Quit();
  Backend().trouble = {};
  for (int start = 0; start < 2; ++start) {
    kim.Launch();
    Settle();
    EXPECT_EQ(Trophies(), 23);
    ExpectTrueBalances();
    kim.Quit();
  }
  kim.Launch();
}

TEST_F(OwedTest, IsPaidOnceThoughItIsMoreThanABackendRemembers) {
  for (int match = 0; match < 25; ++match) Earn(1);
  // Quits once at least kKept rewards are paid, so that early receipts may be gone while later
  // rewards are still open. The 25 matches must be no fewer than kKept, or this could not be met.
  Await([&] { return Trophies() >= 20 + tessel::Receipts::kKept; });
  kim.Quit();
  kim.Launch();
  Await([&] { return !kim->Client->Payments->AreUnderWay(); });
  EXPECT_EQ(Trophies(), 45);
}

// A view leaves the purse with the answer, whether the game hears it or a later one.
TEST_F(OwedTest, AdvertisementsPayOnceThoughTheGameEndsBeforeTheAnswer) {
  auto views = [&] { return kim.In([] { return AdViews::Left("pl_refill"); }); };
  // First the game quits while the request is still delayed, then after the backend has refilled
  // to 50 but its answer was lost. Both rounds must end with 50 tokens and no view left.
  for (bool isDone : {false, true}) {
    ChangePlayer([](tessel::LocalUser& user) { user.data->playerInfo->keyTokens = user.nextRefillUtc = 0; });
    Backend().trouble = {.delay = isDone ? 0.0 : 5, .lost = isDone};
    kim.In([] {
      AdViews::Add("pl_refill", 1);
      TesselManager::Inst()->Client->Inventory->RefillKeyTokens.Execute({}, {}, {},
                                                                        std::make_shared<AdViews>("pl_refill", 1));
    });
    EXPECT_EQ(views(), 0) << "it pays";
    if (isDone) Await([&] { return Player().data->playerInfo->keyTokens == 50; });
    kim.Quit();
    Backend().trouble = {};
    kim.Launch();
    Settle();
    EXPECT_EQ(Player().data->playerInfo->keyTokens, 50);
    EXPECT_EQ(views(), 0);
    EXPECT_FALSE(kim.In([] { return Preferences::Has("pl_refill") || Preferences::Has("owed_rewards"); }));
  }
}

// As the game kept it when it gave no receipts.
TEST_F(OwedTest, WaitsForItsAccount) {
  kim.Quit();
  auto keepFor = [&](const Text& playerId) {
    kim.In([&] {
      Preferences::SetText("owed_rewards",
                           Format(R"([{"playerId":"{0}","request":{"heroId":"h_panda","trophies":5}}])", playerId));
    });
  };
  keepFor("SOMEBODY");
  kim.Launch();
  Settle();
  // A reward kept for another account is neither paid to this one nor thrown away.
  EXPECT_EQ(Trophies(), 20);
  EXPECT_TRUE(kim.In([] { return Preferences::GetText("owed_rewards").Contains("SOMEBODY"); }));
  kim.Quit();
  keepFor(kim.id);
  kim.Launch();
  Settle();
  EXPECT_EQ(Trophies(), 25);
}

}  // namespace
}  // namespace game
