#include "backend/local/LocalBackend.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "backend/client/BackendSettings.h"
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/Leaderboards.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace game::tessel {
namespace {

// A game that waits for each answer.
class Game {
 public:
  explicit Game(Text deviceId = "phone") : m_DeviceId(std::move(deviceId)) {}

  TesselClient client{std::make_unique<TcpTransportClient>(1'048'000)};
  Shared<CombinedDataMessage> data;  // of the last log-in
  bool isNew = false;

  // The answer may take some of the world's time, but that of a busy computer doesn't count.
  bool Until(const std::function<bool()>& test) {
    using Real = std::chrono::steady_clock;
    auto end = Real::now() + std::chrono::seconds(20);
    for (int i = 0; !test(); ++i) {
      if (Real::now() > end) return false;
      if (i % 50 == 49) World::Current().Frame();
      std::this_thread::sleep_for(std::chrono::microseconds(100));
      client.Update();
    }
    return true;
  }

  bool Connect(const LocalBackend& backend) {
    client.Start(backend.Endpoint());
    return Until([&] { return client.Client->Connected(); });
  }

  template <class TRequest>
  Answer<TRequest> Ask(TRequest request) {
    std::optional<Answer<TRequest>> answer;
    client.Request(
        std::move(request), [&](const auto& reply) { answer = reply; },
        [&](const ErrorResponse& error) { answer = error; });
    bool isOpen = Until([&] { return answer || !client.Client->Connected(); });
    return isOpen && answer ? *answer : ToResponse(ErrorCode::RequestTimeout, "The connection ended.");
  }
  // Until it isn't refused by a backend that was told so.
  template <class TRequest>
  typename TRequest::Reply Get(TRequest request) {
    for (int i = 0; i < 3; ++i) {
      auto answer = Ask(request);
      if (!answer.IsError()) return answer.template As<typename TRequest::Reply>();
      if (answer.Error().code == int(ErrorCode::Locked)) continue;
      ADD_FAILURE() << ClassName<TRequest>() << ": " << answer.Error().ToText().Str();
      break;
    }
    return {};
  }
  template <class TRequest>
  int ErrorOf(TRequest request) {
    auto answer = Ask(std::move(request));
    return answer.IsError() ? answer.Error().code : 0;
  }

  void LogIn() {
    LogInWithDeviceIDRequest request;
    request.deviceId = m_DeviceId;
    request.createAccount = true;
    request.dataRequest = Shared<CombinedDataParams>::Make(true);
    request.GenerateHash(Resources::Load<BackendSettings>("Backend")->logInKey.Reveal());
    LogInResponse response = Get(request);
    data = response.data;
    isNew = response.newlyCreated;
  }
  Text Id() const { return data->userAccount->id; }

 private:
  Text m_DeviceId;
};

class LocalBackendTest : public TestWorld {
 public:
  LocalBackendTest() { Start(); }
  void Start() {
    ASSERT_TRUE(game.Connect(*backend));
    game.LogIn();
    ASSERT_TRUE(game.data);
  }
  void Restart() {
    backend.reset();
    ASSERT_TRUE(game.Until([&] { return !game.client.Client->Connection; }));
    backend.emplace();
    Start();
  }
  UserInventoryModel& Inventory() { return *backend->users.Find(game.Id())->inventory; }
  PlayerInfo& Info() { return *backend->users.Find(game.Id())->data->playerInfo; }
  void FirstMatch();

  std::optional<LocalBackend> backend{std::in_place};
  Game game;
};

TEST_F(LocalBackendTest, GivesAllThatAGameNeeds) {
  EXPECT_TRUE(game.isNew);
  EXPECT_EQ(game.data->catalog.Count(), 207);
  EXPECT_GT(MessageSerializer::SerializeWithIdPrefix(*game.data).Count(), 50'000);
  EXPECT_LT(MessageSerializer::SerializeWithIdPrefix(*game.data).Count(), 1'000'000);
  auto regions = FromJson<List<PingSetting>>(game.data->titleData["ping_settings"]);
  EXPECT_EQ(regions.First().endpoints.First(), backend->Endpoint());
  for (std::string_view currency : {"CO", "GE", "KE"})
    EXPECT_TRUE(game.data->userInventory->currency.Contains(currency));
  EXPECT_EQ(game.data->userData->playerInfo->battlePass->battlePassId, "street_legends");
  EXPECT_EQ(game.data->shopStorefront->chests->item.Count(), 4);
  EXPECT_TRUE(game.data->remoteSettings);
  EXPECT_FALSE(game.data->friendProfiles.IsAbsent());
  EXPECT_TRUE(game.Get(FetchUserMembershipsRequest{.userId = game.Id()}).groups.IsEmpty());
  game.Get(LogUserEventRequest{.name = "menu_opened"});
  EXPECT_EQ(game.ErrorOf(CreateGroupRequest()), int(ErrorCode::BadRequest));
}

// From the first log-in to the first reward, whatever befalls the backend.
void LocalBackendTest::FirstMatch() {
  EXPECT_EQ(game.ErrorOf(ChooseInitialHeroRequest{.heroId = "h_dragon"}), int(ErrorCode::BadRequest));
  auto inventory = game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"}).inventory;
  ASSERT_TRUE(inventory);
  EXPECT_EQ(inventory->heroes.First()->id, "h_panda");
  EXPECT_EQ(inventory->heroes.First()->lvl, 0);

  auto ticket = game.Get(CreateTicketRequest()).result;
  ASSERT_TRUE(ticket);
  EXPECT_EQ(game.Get(FetchTicketRequest()).ticket->id, ticket->id);
  EXPECT_TRUE(game.Get(CancelTicketRequest{.ticketId = ticket->id}).canceled);
  EXPECT_FALSE(game.Get(FetchTicketRequest()).ticket);

  auto granted = game.Get(
      GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 8, .rewardKeys = 5, .rewardCoins = 20, .rewardGems = 1});
  EXPECT_EQ(granted.trophies, 8);
  EXPECT_EQ(granted.currency["CO"], 120);
  EXPECT_EQ(granted.currency["KE"], 5);
  EXPECT_EQ(granted.playerInfo->keyTokens, 95);
}

TEST_F(LocalBackendTest, RemembersEverything) {
  FirstMatch();
  game.Get(CloudSaveRequest{.data = {{"missions", {1, 0, 255}}}});
  Text id = game.Id();
  Restart();
  EXPECT_FALSE(game.isNew);
  EXPECT_EQ(game.Id(), id);
  EXPECT_EQ(game.data->userInventory->currency["CO"], 120);
  EXPECT_EQ(game.data->userInventory->heroes.First()->trophy, 8);
  EXPECT_EQ(game.data->userData->stats->totalTrophies, 8);
  EXPECT_EQ(game.Get(LoadCloudSaveRequest{.keys = {"missions", "none"}}).data["missions"], Bytes({1, 0, 255}));
}

TEST_F(LocalBackendTest, CanBeSlowAndRefuse) {
  backend->trouble = {.delay = 0.1, .refused = 3, .pushes = 2};
  FirstMatch();

  int warnings = 0;
  game.client.Client->Messages.AddListener<MultipleSessionsDetectedMessage>([&](int, const auto&) { ++warnings; });
  Game second;
  ASSERT_TRUE(second.Connect(*backend));
  second.LogIn();
  EXPECT_EQ(second.Id(), game.Id());
  EXPECT_TRUE(game.Until([&] { return warnings == 2; }));
}

TEST_F(LocalBackendTest, LosesAnswersButNoDeed) {
  backend->trouble.lost = 1;
  EXPECT_EQ(game.ErrorOf(ChooseInitialHeroRequest{.heroId = "h_panda"}), int(ErrorCode::RequestTimeout));
  backend->trouble.lost = 0;
  Start();
  EXPECT_EQ(game.data->userInventory->heroes.Count(), 1);
}

TEST_F(LocalBackendTest, KnowsWhoAsks) {
  Game stranger("other");
  ASSERT_TRUE(stranger.Connect(*backend));
  EXPECT_EQ(stranger.ErrorOf(FetchTicketRequest()), int(ErrorCode::Unauthorized));
  LogInWithDeviceIDRequest forged;
  forged.deviceId = "phone";
  forged.GenerateHash("guessed");
  EXPECT_EQ(stranger.ErrorOf(forged), int(ErrorCode::Unauthorized));

  stranger.LogIn();
  EXPECT_NE(stranger.Id(), game.Id());
  EXPECT_EQ(stranger.ErrorOf(CloudSaveRequest{.userId = game.Id(), .data = {{"missions", {}}}}),
            int(ErrorCode::WriteAccessForbidden));
  EXPECT_EQ(stranger.Get(LinkDeviceIdRequest{.deviceId = "phone"}).result,
            LinkAccountResult::AlreadyLinkedToDifferentUser);
  EXPECT_EQ(stranger.ErrorOf(UnlinkDeviceIdRequest()), int(ErrorCode::Forbidden)) << "the only way in";
}

TEST_F(LocalBackendTest, TakesThePrice) {
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  EXPECT_EQ(game.Get(UpgradeHeroRequest{.heroId = "h_panda"}).currency["CO"], 50);
  EXPECT_EQ(Belongings::Count(Inventory(), "card_panda"), 0);
  EXPECT_EQ(game.ErrorOf(UpgradeHeroRequest{.heroId = "h_panda"}), int(ErrorCode::Forbidden)) << "no cards";
  EXPECT_EQ(game.ErrorOf(UnlockHeroRequest{.heroId = "h_penguin"}), int(ErrorCode::Forbidden)) << "30 of 150 gems";

  Inventory().currency["CO"] = 400;
  PurchaseItemRequest crate{.storeShelf = "CHESTS", .storeId = 102};
  auto bought = game.Get(crate);
  EXPECT_EQ(bought.claimedItems.First()->id, "c_wooden");
  EXPECT_EQ(bought.latestPurchases.Last()->price, 350);
  EXPECT_EQ(game.ErrorOf(crate), int(ErrorCode::Forbidden));
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 50) << "a refused purchase costs nothing";

  auto opened = game.Get(OpenChestRequest{.chestId = "c_wooden"});
  EXPECT_EQ(opened.claimedItems.First()->id, "CO");
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 50 + opened.claimedItems.First()->amount);
  EXPECT_EQ(game.ErrorOf(OpenChestRequest{.chestId = "c_wooden"}), int(ErrorCode::Forbidden));
  EXPECT_FALSE(game.Get(ClaimBonusRequest{.token = Token::GE}).claimedItems.IsEmpty());
  EXPECT_EQ(Belongings::Count(Inventory(), "GE"), 20);
  EXPECT_EQ(game.ErrorOf(ClaimBonusRequest()), int(ErrorCode::Forbidden));

  PurchaseItemRequest present{.storeShelf = "DAILY_ITEMS",
                              .storeId = game.data->shopStorefront->dailyItems->item.First()->storeId};
  EXPECT_EQ(game.Get(present).claimedItems.First()->id, "c_cardboard");
  EXPECT_EQ(game.ErrorOf(present), int(ErrorCode::Forbidden)) << "one a day";
}

TEST_F(LocalBackendTest, DoublesARewardOnce) {
  game.Get(GrantMatchRewardRequest{.rewardCoins = 20});
  auto coins = [](int amount) { return List{Shared<TheoreticalItem>::Make("CO", amount)}; };
  EXPECT_EQ(game.Get(DoubleMatchRewardRequest{.token = Token::GE, .reward = coins(5'000)}).reward.First()->amount, 20);
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 140);
  EXPECT_EQ(Belongings::Count(Inventory(), "GE"), 20);
  EXPECT_EQ(game.ErrorOf(DoubleMatchRewardRequest{.reward = coins(20)}), int(ErrorCode::Forbidden));
  EXPECT_EQ(game.ErrorOf(GrantMatchRewardRequest{.rewardCoins = -20}), int(ErrorCode::BadRequest));
}

TEST_F(LocalBackendTest, RewardsProgress) {
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  EXPECT_FALSE(game.Get(ClaimTrophyRoadItemRequest()).claimedItem);
  Inventory().heroes.First()->trophy = 20;
  EXPECT_EQ(game.Get(ClaimTrophyRoadItemRequest()).claimedItem->id, "CO");
  EXPECT_EQ(game.Get(ClaimTrophyRoadItemRequest()).claimedItem->id, "c_cardboard");
  EXPECT_FALSE(game.Get(ClaimTrophyRoadItemRequest()).claimedItem);
  EXPECT_EQ(Belongings::Count(Inventory(), "c_cardboard"), 1);

  EXPECT_TRUE(game.Get(ClaimBattlePassItemRequest()).claimedItems.IsEmpty());
  EXPECT_EQ(game.Get(BoostBattlePassRequest()).keys, 30);
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest()).claimedItems.First()->id, "CO");
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest()).claimedItems.First()->id, "c_cardboard");
  EXPECT_TRUE(game.Get(ClaimBattlePassItemRequest()).claimedItems.IsEmpty()) << "35 keys";
  EXPECT_EQ(game.ErrorOf(ClaimBattlePassItemRequest{.premium = true}), int(ErrorCode::Forbidden));

  int pushes = 0;
  game.client.Client->Messages.AddListener<CombinedDataMessage>(
      [&](int, const CombinedDataMessage& pushed) { pushes += pushed.userData->playerInfo->battlePass->isPremium; });
  Inventory().currency["GE"] = 450;
  game.Get(PurchaseItemRequest{.storeShelf = "BOOSTER", .storeId = 203});
  EXPECT_TRUE(game.Until([&] { return pushes == 1; }));
  EXPECT_EQ(game.Get(ClaimBattlePassItemRequest{.premium = true}).claimedItems.First()->id, "h_kangaroo");
  EXPECT_EQ(Belongings::Count(Inventory(), "h_kangaroo"), 1);
}

TEST_F(LocalBackendTest, TimePasses) {
  Info().keyTokens = 0;
  int64_t now = Clock::UtcMs();
  Clock::SetUtc(now + 7 * 3'600'000);
  game.LogIn();
  EXPECT_EQ(game.data->userData->playerInfo->keyTokens, 20) << "ten each three hours";
  EXPECT_EQ(game.Get(RefillKeyTokensRequest()).keyTokens, 70);
  EXPECT_EQ(game.ErrorOf(RefillKeyTokensRequest()), int(ErrorCode::Forbidden));

  Inventory().currency["KE"] = 500;
  Clock::SetUtc(now + 100LL * 24 * 3'600'000);
  game.LogIn();
  EXPECT_EQ(game.data->userInventory->currency["KE"], 0) << "another season";
  EXPECT_EQ(game.data->userData->playerInfo->keyTokens, 100);
}

TEST_F(LocalBackendTest, KeepsTicketsOverAnOutageOnly) {
  Text id = game.Get(CreateTicketRequest()).result->id;
  game.client.Client->Disconnect();
  Start();
  ASSERT_TRUE(game.Get(FetchTicketRequest()).ticket);
  EXPECT_EQ(game.Get(FetchTicketRequest()).ticket->id, id);
  Clock::SetUtc(Clock::UtcMs() + 3'600'000);
  EXPECT_FALSE(game.Get(FetchTicketRequest()).ticket);
}

TEST_F(LocalBackendTest, RanksPlayers) {
  Game other("other");
  ASSERT_TRUE(other.Connect(*backend));
  other.LogIn();
  auto post = [](Game& who, float score) {
    who.Get(PostLeaderboardScoreRequest{.type = "global:daily", .name = "main", .entityId = who.Id(), .score = score});
  };
  post(game, 5), post(game, 6), post(other, 10);
  game.Get(PostLeaderboardEntityDescriptionRequest{.entityId = game.Id(), .description = {{"name", {'A'}}}});
  GetLeaderboardRequest ask{
      .type = "global:daily", .name = "main", .searchIds = {other.Id()}, .descriptionFields = {"name"}};
  auto board = game.Get(ask);
  ASSERT_EQ(board.entries.Count(), 2);
  EXPECT_EQ(board.entries.First()->entityId, game.Id());
  EXPECT_EQ(board.entries.First()->score, 11);
  EXPECT_EQ(board.entries.First()->desctiption["name"], Bytes({'A'}));
  EXPECT_EQ(board.searchResult.First()->rank, 1);
  EXPECT_EQ(game.ErrorOf(ClaimDailyLeaderboardRewardRequest{.version = board.version}), int(ErrorCode::Forbidden));

  Clock::SetUtc(board.nextResetUTC + 1'000);
  EXPECT_EQ(game.Get(ask).totalPlayerCount, 0u);
  ask.version = -1;
  EXPECT_EQ(game.Get(ask).version, board.version);
  EXPECT_EQ(game.Get(ClaimDailyLeaderboardRewardRequest{.version = board.version}).claimedItems.First()->id,
            "c_golden");
  EXPECT_EQ(game.ErrorOf(ClaimDailyLeaderboardRewardRequest{.version = board.version}), int(ErrorCode::Forbidden));
}

TEST_F(LocalBackendTest, SendsPingsBack) {
  int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(backend->server.Port())};
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  for (std::string_view data : {"too long", "ping"})
    sendto(socket, data.data(), data.size(), 0, reinterpret_cast<sockaddr*>(&address), sizeof address);
  char answer[16];
  ssize_t size = -1;
  EXPECT_TRUE(game.Until([&] { return (size = recv(socket, answer, sizeof answer, 0)) > 0; }));
  EXPECT_EQ(std::string_view(answer, size_t(std::max<ssize_t>(size, 0))), "ping");
  close(socket);
}

}  // namespace
}  // namespace game::tessel
