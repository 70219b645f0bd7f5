/*
 * Follows one game through its life with the local backend: the data of the log-in, the first
 * match, restarts, linked devices, tickets and events, and the files from which bans and remote
 * settings are read. FirstMatch is the shared path, played on a backend in good order and on a
 * troubled one. Remote settings are seen at the next log-in, so those tests log in again after
 * writing a file, while bans reach a game that is already there and are waited for. The ping test
 * uses a plain UDP socket in place of the game.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "backend/local/BackendWorld.h"
#include "backend/local/accounts/Countries.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/Matchmaking.h"
#include "models/ShippedData.h"

namespace game::tessel {
namespace {

class LocalBackendTest : public BackendWorld {
 public:
  // Needs a fresh account, since it compares totals and not differences. A failed ASSERT leaves
  // just this method, and the calling test goes on.
  void FirstMatch();
};

TEST_F(LocalBackendTest, GivesAllThatAGameNeeds) {
  EXPECT_TRUE(game.isNew);
  EXPECT_EQ(game.data->catalog.Count(), ShippedData::Catalog().Count());
  // A lower bound shows that the data is really filled, and an upper one that it stays fit to
  // send.
  EXPECT_GT(MessageSerializer::SerializeWithIdPrefix(*game.data).Count(), 50'000);
  EXPECT_LT(MessageSerializer::SerializeWithIdPrefix(*game.data).Count(), 1'000'000);
  auto regions = FromJson<List<PingSetting>>(game.data->titleData["ping_settings"]);
  // The game measures its ping against the backend itself, so the endpoint has to be the one in
  // use now.
  EXPECT_EQ(regions.First().endpoints.First(), backend->Endpoint());
  for (std::string_view currency : {"CO", "GE", "KE"})
    EXPECT_TRUE(game.data->userInventory->currency.Contains(currency));
  EXPECT_EQ(game.data->userData->playerInfo->battlePass->battlePassId, "street_legends");
  EXPECT_EQ(game.data->shopStorefront->chests->item.Count(), 4);
  EXPECT_TRUE(game.data->remoteSettings);
  EXPECT_FALSE(game.data->friendProfiles.IsAbsent());
  EXPECT_TRUE(game.Get(FetchUserMembershipsRequest{.userId = game.Id()}).groups.IsEmpty());
  game.Get(LogUserEventRequest{.name = "menu_opened"});
  auto voiceChat = FromJson<VoiceChatSettings>(game.data->titleData["settings_voice_chat"]);
  EXPECT_FALSE(voiceChat.serverUri.IsEmpty());
  EXPECT_EQ(voiceChat.tokenSigningKey.Reveal().Size(), 64);
  EXPECT_EQ(game.Id(), game.Id().ToUpper()) << "as it is typed";
  EXPECT_TRUE(game.data->userData->displayName.IsAbsent()) << "he is asked";
  EXPECT_EQ(game.data->userAccount->country, CountryCode::Unknown);
}

// From the first log-in to the first reward, whatever befalls the backend.
void LocalBackendTest::FirstMatch() {
  // A hero who is not on offer at the start is refused, and the choice stays open for the next
  // request.
  EXPECT_EQ(game.ErrorOf(ChooseInitialHeroRequest{.heroId = "h_dragon"}), int(ErrorCode::BadRequest));
  auto inventory = game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"}).inventory;
  ASSERT_TRUE(inventory);
  EXPECT_EQ(inventory->heroes.First()->id, "h_panda");
  EXPECT_EQ(inventory->heroes.First()->lvl, 0);

  auto ticket = game.Get(CreateTicketRequest()).result;
  ASSERT_TRUE(ticket);
  EXPECT_EQ(game.Get(FetchTicketRequest()).ticket->id, ticket->id);
  EXPECT_TRUE(game.Get(CancelTicketRequest{.ticketId = ticket->id}).canceled);
  // Once cancelled, the ticket is absent from an answer that still succeeds.
  EXPECT_FALSE(game.Get(FetchTicketRequest()).ticket);

  auto granted = game.Get(
      GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 8, .rewardKeys = 5, .rewardCoins = 20, .rewardGems = 1});
  EXPECT_EQ(granted.trophies, 8);
  // The match brought 20, so a new account starts with 100 coins. The 5 keys are likewise taken
  // from its tokens, which leaves 95.
  EXPECT_EQ(granted.currency["CO"], 120);
  EXPECT_EQ(granted.currency["KE"], 5);
  EXPECT_EQ(granted.playerInfo->keyTokens, 95);
}

TEST_F(LocalBackendTest, RemembersEverything) {
  FirstMatch();
  // The bytes 0 and 255 would be cut or changed if the save were treated as text somewhere.
  game.Get(CloudSaveRequest{.data = {{"missions", {1, 0, 255}}}});
  Text id = game.Id();
  Restart();
  EXPECT_FALSE(game.isNew);
  EXPECT_EQ(game.Id(), id);
  EXPECT_EQ(game.data->userInventory->currency["CO"], 120);
  EXPECT_EQ(game.data->userInventory->heroes.First()->trophy, 8);
  EXPECT_EQ(game.data->userData->stats->totalTrophies, 8);
  // Asking for a key that was not saved does not make the request fail.
  EXPECT_EQ(game.Get(LoadCloudSaveRequest{.keys = {"missions", "none"}}).data["missions"], Bytes({1, 0, 255}));
}

TEST_F(LocalBackendTest, CanBeSlowAndRefuse) {
  // FirstMatch has to give the same totals under this trouble, so a repeated request must not be
  // paid twice.
  backend->trouble = {.delay = 0.1, .refused = 3, .pushes = 2};
  FirstMatch();

  int warnings = 0;
  game.client.Client->Messages.AddListener<MultipleSessionsDetectedMessage>([&](int, const auto&) { ++warnings; });
  // It has the same device id as the first game and therefore gets the same account.
  Game second;
  Enter(second);
  EXPECT_EQ(second.Id(), game.Id());
  // One log-in leads to two warnings, since pushes is 2 and a message may arrive more than once.
  EXPECT_TRUE(game.Until([&] { return warnings == 2; }));
}

TEST_F(LocalBackendTest, TellsBothDevicesOfOneAccount) {
  game.Get(LinkCustomIdRequest{.customId = "Kim"});
  Game other("other");
  // Both listen before the log-in, as the notice may come along with its answer.
  Heard<MultipleSessionsDetectedMessage> here(game), there(other);
  ASSERT_TRUE(other.Connect(*backend));
  LogInWithCustomIDRequest request;
  request.customId = "Kim";
  other.Get(Game::Signed(request));
  EXPECT_EQ(here.All().Count(), 1);
  EXPECT_EQ(there.All().Count(), 1);

  other.client.Client->Disconnect();
  // The backend has to notice the lost line first, or the other device would still count as
  // present.
  ASSERT_TRUE(game.Until([&] { return backend->server.Connections.size() == 1; }));
  Game again;  // whose former line still seems to be there
  Heard<MultipleSessionsDetectedMessage> own(again);
  Enter(again);
  EXPECT_TRUE(own.All().IsEmpty());
}

TEST_F(LocalBackendTest, LosesAnswersButNoDeed) {
  // The answer is lost but the deed is done: the game sees a timeout, yet the hero is there after
  // the next log-in.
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
  // The game of the fixture already uses this device id, so the link is reported as taken. That is
  // a result and not an error.
  EXPECT_EQ(stranger.Get(LinkDeviceIdRequest{.deviceId = "phone"}).result,
            LinkAccountResult::AlreadyLinkedToDifferentUser);
  EXPECT_EQ(stranger.ErrorOf(UnlinkDeviceIdRequest()), int(ErrorCode::Forbidden)) << "the only way in";
}

TEST_F(LocalBackendTest, KeepsTicketsOverAnOutageOnly) {
  Text id = game.Get(CreateTicketRequest()).result->id;
  // The ticket survives because the game is back soon; after a longer absence it ends, as seen
  // below.
  Leave(game);
  Start();
  ASSERT_TRUE(game.Get(FetchTicketRequest()).ticket);
  EXPECT_EQ(game.Get(FetchTicketRequest()).ticket->id, id);
  Heard<TicketUnassignedMessage> ended(game);
  // An hour on the wall clock must not end a ticket, because its age is measured in time that
  // really runs.
  Clock::SetUtc(Clock::UtcMs() + 3'600'000);
  EXPECT_TRUE(game.Get(FetchTicketRequest()).ticket) << "only the clock was set";
  // A little more than five minutes pass, and the ticket ends with one message to the game.
  Wait(302, {&game});
  EXPECT_FALSE(game.Get(FetchTicketRequest()).ticket);
  EXPECT_EQ(ended.All().Count(), 1);
}

TEST_F(LocalBackendTest, NewPlayersBringNameAndCountry) {
  Restart({.country = CountryNamed("de")});
  LogInWithGameCenterRequest request;
  request.gameCenterId = "centre";
  // Of these 50,000 characters 25 remain, cut without refusing the log-in.
  request.displayName = std::string(50'000, 'x');
  auto data = game.Get(Game::Signed(request)).data;
  EXPECT_EQ(data->userData->displayName.Size(), 25);
  EXPECT_EQ(data->userAccount->country, CountryCode::DE);

  // The first pair sets the type for the list, so the second can be written in braces. The country
  // comes from the part after the underscore, and a locale without one gives Unknown.
  for (auto [locale, country] : {std::pair("de_AT.UTF-8", CountryCode::AT), {"C.UTF-8", CountryCode::Unknown}}) {
    setenv("LC_ALL", locale, 1);
    EXPECT_EQ(CountryOfDevice(), country);
  }
}

TEST_F(LocalBackendTest, ReadsRemoteActionsFromItsFolder) {
  Files::WriteText("backend/remote_settings.json", R"({"record_gameplay": ["SOMEBODY"], "season": "ice"})");
  Files::WriteText("backend/remote_actions.json", R"([{"Type": "Empty"}])");
  game.LogIn();
  // Values stay JSON text, so a string keeps its quotation marks.
  EXPECT_EQ(game.data->remoteSettings->settings["season"], R"("ice")");
  // A list of players becomes a plain true or false for the one who asks. He is not SOMEBODY, so
  // it is false until his own id is written below.
  EXPECT_EQ(game.data->remoteSettings->settings["record_gameplay"], "false");
  Files::WriteText("backend/remote_settings.json", R"({"record_gameplay": [")" + game.Id() + R"("]})");
  game.LogIn();
  EXPECT_EQ(game.data->remoteSettings->settings["record_gameplay"], "true");
  EXPECT_EQ(game.data->remoteSettings->actions, List<Text>{R"({"Type":"Empty"})"});
  Files::WriteText("backend/remote_actions.json", "[{");
  game.LogIn();
  // A file that can't be read costs the actions but not the log-in.
  EXPECT_TRUE(game.data->remoteSettings->actions.IsEmpty());
}

TEST_F(LocalBackendTest, KeepsMessagesToTheSupportAmongOtherEvents) {
  auto count = [&](const Text& name) {
    return backend->store.Number("SELECT count(*) FROM events WHERE name = ?", {name});
  };
  for (int step = 1; step <= 11; ++step) game.Get(LogUserEventRequest{.name = "step", .parameters = {{"n", step}}});
  for (int i = 0; i < 12; ++i) game.Get(LogUserEventRequest{.name = "support_message"});
  // Puts 990 old events straight into the store, which is quicker than as many requests. Each row
  // copies its user from an event that exists, so the steps above must be logged first.
  backend->Transact("a long life", [&] {
    for (int i = 0; i < 990; ++i)
      backend->store.Run(
          "INSERT INTO events (user, name, utc, parameters) SELECT user, 'tap', 0, '' FROM events LIMIT 1", {});
    return true;
  });
  for (int i = 0; i < 60; ++i) game.Get(LogUserEventRequest{.name = "tap"});
  EXPECT_EQ(count("step"), 11);
  // Support messages have a limit of their own, 10 of the 12, and the flood of taps must not push
  // them out.
  EXPECT_EQ(count("support_message"), 10);
  // There were 990 and 60 taps, 1,050 in all. Clearing happens at intervals, so a few above the
  // limit may remain.
  EXPECT_LE(count("tap"), 1'030) << "the backend looks now and then";

  // However long he makes them.
  for (int i = 0; i < 50; ++i)
    game.Get(LogUserEventRequest{.name = "novel", .parameters = {{"text", Text(std::string(15'000, 'x'))}}});
  // Size counts as well as number: about 36 texts of 15,000 characters, some 540,000 in all, are
  // left of the 50.
  EXPECT_NEAR(count("novel"), 36, 2);
  EXPECT_EQ(count("step"), 11);
}

TEST_F(LocalBackendTest, ReadsBansFromItsFolderAndTellsThoseWhoAreThere) {
  game.LogIn();
  const Text id = game.Id();
  // Reads what is stored for the player and puts a full stop after each message, so order and
  // count show in one text.
  auto reasons = [&] {
    Text all;
    for (const auto& ban : backend->users.Look(id)->data->banRecords) all += ban->message + ".";
    return all;
  };
  auto write = [&](const Text& bans) { Files::WriteText("backend/bans.json", bans); };
  // The second ban has a misspelt key and must still hold, and the third names a player who does
  // not exist.
  write(R"([{"player": ")" + id + R"(", "until": "2036-01-31T18:00:00Z", "message": "Rude"}, {"player": ")" + id +
        R"(", "message": "Cheats", "untill": "2020-01-31T18:00:00Z"}, {"player": "SOMEBODY"}])");
  EXPECT_TRUE(game.Until([&] { return reasons() == "Rude.Cheats."; }));
  // Each mistake is told once, though the backend looks at the file again and again.
  for (const char* mistake : {R"(["untill"])", R"(["SOMEBODY"])"})
    EXPECT_EQ(std::ranges::count_if(lines, [=](auto& line) { return line.find(mistake) != line.npos; }), 1) << mistake;
  write("[{");
  // Time enough for the backend to meet the broken file, which must leave the former bans in
  // force.
  Wait(2.5, {&game});
  EXPECT_EQ(reasons(), "Rude.Cheats.");
  // An empty list, unlike a broken file, does lift the bans.
  write("[]");
  EXPECT_TRUE(game.Until([&] { return reasons().IsEmpty(); }));
}

TEST_F(LocalBackendTest, AnswersPings) {
  // Without blocking, recv returns at once with -1 while nothing has come, so Until can go on
  // running the backend.
  int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(backend->server.Port())};
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  // The wrong text goes first. If it were answered, its answer would be the first to arrive and
  // would not be the expected p.
  for (std::string_view data : {"too long", "ping"})
    sendto(socket, data.data(), data.size(), 0, reinterpret_cast<sockaddr*>(&address), sizeof address);
  char answer[16];
  ssize_t size = -1;
  EXPECT_TRUE(game.Until([&] { return (size = recv(socket, answer, sizeof answer, 0)) > 0; }));
  // If nothing came, size is -1, which would turn into a huge length without the lower bound of 0.
  EXPECT_EQ(std::string_view(answer, size_t(std::max<ssize_t>(size, 0))), "p");
  close(socket);
}

}  // namespace
}  // namespace game::tessel
