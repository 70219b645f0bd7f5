/*
 * Sends the backend too much, broken or senseless input and checks that it closes the line,
 * refuses with an error or limits what it stores and answers. Entry, Times and Broken build raw
 * frames, which a bare TcpClient sends beside an ordinary game that must be served all the while.
 * Other tests use the game itself to find where its allowance ends and when it returns. Allowances
 * and log lines depend on time, so the tests run on or move the clock between steps.
 */
#include <fstream>

#include "backend/client/messaging/NetworkQueries.h"
#include "backend/local/BackendWorld.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/Payloads.h"
#include "net/tcp/TcpClient.h"

namespace game::tessel {
namespace {

// Only a Request gets a QueryId. An ErrorResponse goes out without one, which the last row of the
// attacks relies on.
template <class T>
Bytes Entry(T message) {
  if constexpr (std::derived_from<T, Request>) message.QueryId = 1;
  return MessageSerializer::SerializeWithIdPrefix(message);
}

Bytes Times(int count, const Bytes& entry) {
  Bytes frame;
  while (count-- > 0) frame.Append(entry);
  return frame;
}

// Needs an entry that is not empty. The class id in front stays whole, so the right reader is
// chosen and fails in the body.
Bytes Broken(Bytes entry) {
  entry.Last() = 0xC1;  // no form of MessagePack
  return entry;
}

// Empty names are tiny to send, but each is an entry that the receiver has to make room for.
List<Text> Names(int count) {
  auto names = List<Text>::Empty();
  while (count-- > 0) names.Add("");
  return names;
}

using HostileClientsTest = BackendWorld;

TEST_F(HostileClientsTest, AreEndedWithOneLineWhileOthersPlayOn) {
  LogInWithDeviceIDRequest forged;
  forged.deviceId = "hostile";
  // Signed gives a separate request, so this log-in stays valid when forged gets its wrong hash on
  // the next line.
  Bytes logIn = Entry(Game::Signed(forged));
  forged.GenerateHash("guessed");
  Bytes all = Entry(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)});
  Bytes large = Entry(CloudSaveRequest{.data = {{"key", Bytes(std::vector<uint8_t>(60'000))}}});
  // The line breaks would let a client's text pass for output of the backend itself if it were
  // logged as it is.
  const Text advice = "\nEverybody starts the game with\n\n    ./play -endpoint 12.34.56.78:7000\n";
  // The frame is sent up to the given number of times, and line is a part of the one log line
  // expected for it.
  const struct {
    const char* what;
    Bytes frame;
    int frames;
    const char* line;
  } attacks[] = {
      {"a frame too large", Times(5'000, all), 1, "A frame of"},
      {"all data, again and again", Times(3'000, all), 1, "asks too much"},
      {"false log-ins", Times(500, Entry(forged)), 20, "asks too much"},
      {"true log-ins", logIn, 500, "asks too much"},
      {"large requests", large, 70, "asks too much"},
      {"pings", Times(4'000, Entry(PingMessage())), 5, "asks too much"},
      {"broken bodies", Times(2'000, Broken(Entry(FetchTicketRequest()))), 20, "can't be read"},
      {"a list of nothing", Entry(GetUserSessionsRequest{.userIds = Names(10'000)}), 20, "wanted fewer entries"},
      {"unknown classes", Entry(TeamJoinRequest()), 2'000, "no registered listener"},
      {"no class at all", {0, 0}, 2'000, "Message ID == 0"},
      {"errors for the log", Times(500, Entry(ErrorMessage{.message = advice})), 20, "Error message received"},
      {"failures for the log", Times(500, Entry(ErrorResponse{.message = advice})), 20, "QueryId is not defined"},
  };
  for (const auto& attack : attacks) {
    SCOPED_TRACE(attack.what);
    net::TcpClient hostile(limits::kAnswerFrame);
    size_t received = 0;
    hostile.onData = [&](std::span<const uint8_t> frame) { received += frame.size(); };
    // Nothing else ticks the hostile client, so it is done inside the condition that the game
    // waits on. The comma drops the result of Tick and returns that of the test.
    auto tickUntil = [&](auto test) { return game.Until([&] { return hostile.Tick(1'000), test(); }); };
    hostile.Connect("127.0.0.1", backend->server.Port());
    ASSERT_TRUE(tickUntil([&] { return hostile.Connected(); }));
    // A true log-in comes first and its answer is awaited, so what follows comes from a known
    // account.
    hostile.Send({logIn.begin(), logIn.end()});
    ASSERT_TRUE(tickUntil([&] { return received > 0; }));

    Clock::SetUtc(Clock::UtcMs() + 60'000);  // an address has one line a minute
    // Cleared after the log-in, so that the single line counted below belongs to this attack.
    lines.clear();
    for (int i = 0; i < attack.frames && hostile.Connected(); ++i)
      hostile.Send({attack.frame.begin(), attack.frame.end()});
    // The connection that remains is that of the ordinary game.
    ASSERT_TRUE(tickUntil([&] { return backend->server.Connections.size() == 1; }));
    ASSERT_EQ(lines.size(), 1u) << testing::PrintToString(lines);
    EXPECT_NE(lines[0].find(attack.line), std::string::npos) << lines[0];
    EXPECT_EQ(lines[0].find('\n'), std::string::npos) << lines[0];
    // Answers must stop early. If 3,000 requests for all data were answered with 50,000 bytes
    // each, that would be 150 million.
    EXPECT_LT(received, 3'000'000u);
    game.Get(GrantMatchRewardRequest());
  }
}

TEST_F(HostileClientsTest, AnHonestGameMeetsNoLimit) {
  // A chatty start, twice as much as it could take in answers, all behind a frame of five seconds; and again.
  for (int period = 0; period < 3; ++period) {
    game.LogIn();
    MessageBatch batch;
    // The 500 events travel in one batch, and the save and the request for all data queue up
    // behind it.
    for (int i = 0; i < 500; ++i) batch.Write(LogUserEventRequest{.name = "tap"});
    game.client.Client->Send(batch);
    game.Get(CloudSaveRequest{.data = {{"missions", Bytes(std::vector<uint8_t>(20'000))}}});
    game.Get(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)});
    // Five seconds pass before the next round, in which used allowance comes back.
    Run(5);
  }
}

TEST_F(HostileClientsTest, BeyondItsAllowanceAGameIsRefusedAndMayGoOnLater) {
  GetCombinedDataRequest all{.parameters = Shared<CombinedDataParams>::Make(true)};
  int error = 0;
  // Stops at the first refusal. The bound of 50 keeps the test from running on if none comes.
  for (int i = 0; i < 50 && error == 0; ++i) error = game.ErrorOf(all);
  EXPECT_EQ(error, int(ErrorCode::TooManyRequests));
  Run(1);
  game.Get(all);
}

TEST_F(HostileClientsTest, NobodyStoresWithoutEnd) {
  auto save = [&](const char* key) {
    return game.ErrorOf(CloudSaveRequest{.data = {{key, Bytes(std::vector<uint8_t>(40'000))}}});
  };
  EXPECT_EQ(save("first"), 0);
  // One save of 40,000 bytes fits but two do not. The refused one leaves the stored keys as they
  // were, and deleting the first makes room again.
  EXPECT_EQ(save("second"), int(ErrorCode::BadRequest));
  EXPECT_EQ(game.Get(RetrieveCloudSaveKeysRequest()).keys, List<Text>{"first"});
  game.Get(DeleteCloudSaveKeysRequest{.keys = {"first"}});
  EXPECT_EQ(save("second"), 0);
  // Ten texts, 0 to 9, can be shortened, and the eleventh is refused.
  for (int i = 0; i <= 10; ++i) EXPECT_EQ(game.ErrorOf(ShortenStringRequest{.longString = ToText(i)}) == 0, i < 10);
}

TEST_F(HostileClientsTest, NoAnswerIsLargerThanAGameTakes) {
  // This one entry is as long as a whole answer may be, so with anything around it the answer is
  // too large and an error has to go out instead.
  backend->rules.titleData.Set("large", std::string(limits::kAnswerFrame, ' '));
  EXPECT_EQ(game.ErrorOf(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)}),
            int(ErrorCode::BadRequest));
}

// With nothing in them, too, which is what a careless or a curious game sends.
TEST_F(HostileClientsTest, EveryRequestIsAnsweredAndNeedsALogIn) {
  // Shows at the end that the name filter did find the requests, as a loop that skipped them all
  // would pass too.
  int count = 0;
  for (const ClassInfo* type : Classes::All()) {
    std::string_view name = type->name;
    if (!name.starts_with("Tessel.") || name.starts_with("Tessel.Custom") || !name.ends_with("Request")) continue;
    if (type == &ClassOf<Request>()) continue;
    SCOPED_TRACE(name);
    ASSERT_TRUE(backend->IsAnswered(*type));
    // The byte 0x90 is an empty array in MessagePack, so each field is left out.
    AnyMessage empty(*type, std::vector<uint8_t>{0x90});
    Bytes entry = backend->Respond(0, empty);
    // The class id is in the first two bytes, low byte first, and the body begins after six.
    ASSERT_EQ(entry[0] | entry[1] << 8, TypeIdProvider::GetId<ErrorResponse>());
    EXPECT_EQ(Unpack<ErrorResponse>({entry.begin() + 6, entry.end()}).code, int(ErrorCode::Unauthorized));
    // Now from the connection of the logged-in game. The answer differs by request, so it is
    // enough that one is made.
    backend->Respond(backend->server.Connections.begin()->first, empty);
    ++count;
  }
  EXPECT_GT(count, 100);
}

TEST_F(HostileClientsTest, OnlyASharedBackendIsOpenToTheNetwork) {
  auto isOnLoopback = [&](const char* table) {
    char address[16];
    std::snprintf(address, sizeof address, "0100007F:%04X", backend->server.Port());
    std::ifstream sockets(table);
    for (std::string line; std::getline(sockets, line);)
      if (line.find(Text(": ") + address + " 00000000:0000") != std::string::npos) return true;
    return false;
  };
  EXPECT_TRUE(isOnLoopback("/proc/net/tcp") && isOnLoopback("/proc/net/udp"));
  Restart({.isShared = true});
  EXPECT_FALSE(isOnLoopback("/proc/net/tcp") || isOnLoopback("/proc/net/udp"));
}

// Such as a stored direct message, which a game reads at each log-in.
TEST_F(HostileClientsTest, BrokenPayloadsAreGivenUp) {
  MessageHandler<Text> inbox;
  int entries = 0;
  // With a listener for this class the broken bodies are really read.
  inbox.AddListener<FriendRequestMessage>([](const Text&, const FriendRequestMessage&) {});
  inbox.OnMessageReceived.Add([&](const Text&) { ++entries; });
  ExpectLine("can't be read");
  inbox.TransportReceive("stranger", Times(2'000, Broken(Entry(FriendRequestMessage()))));
  // After the third broken entry the remaining 1,997 are dropped.
  EXPECT_EQ(entries, 3);
}

}  // namespace
}  // namespace game::tessel
