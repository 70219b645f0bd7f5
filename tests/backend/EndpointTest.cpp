/*
 * Drives a client and a server against each other over loopback TCP and checks how connections
 * begin, carry messages and end. The fixture's listeners write what both sides report into one
 * string. Two keep-alive tests put a bare TCP server in the backend's place, which sends a flood
 * or nothing at all. Keep-alive limits are reached by moving game time on frame by frame, while
 * the test of frame lengths reads a real clock.
 */
#include "TestBackend.h"
#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/protocol/InternalMessages.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

class EndpointTest : public TestBackend {
 public:
  EndpointTest() {
    client.Client->OnConnected.Add([this] { told += "connected "; });
    client.Client->OnDisconnected.Add([this] { told += "disconnected "; });
    server.OnConnected.Add(
        [this](NetworkConnection* connection) { told += "joined" + ToText(connection->ConnectionId).Str() + " "; });
    server.OnDisconnected.Add(
        [this](NetworkConnection* connection) { told += "left" + ToText(connection->ConnectionId).Str() + " "; });
  }
  // Each word ends in a space, so "left1 " can't match the start of "left12 ". "connected " also
  // occurs inside "disconnected ", so finding it alone proves nothing.
  std::string told;
};

TEST_F(EndpointTest, EndpointsAreTexts) {
  // In turn: no port, an empty port, one above 65535, one with a letter and one with a space
  // behind it.
  for (const char* endpoint : {"localhost", "localhost:", "localhost:70000", "localhost:x1", "localhost:80 "})
    EXPECT_THROW(client.Start(endpoint), FormatFault) << endpoint;
  // A second colon ends the port, and what follows it is ignored.
  client.Start("localhost:" + ToText(server.Port()) + ":what follows");
  EXPECT_TRUE(Until([this] { return client.Client->Connected(); }));
}

TEST_F(EndpointTest, AConnectionEndsForBoth) {
  Connect();
  NetworkClient& end = *client.Client;
  EXPECT_EQ(server.GetClientAddress(ClientId()), "127.0.0.1");
  // Connected() turns false at once and Send refuses, but Connection stays set until a later
  // update has told of the end.
  end.Disconnect();
  EXPECT_FALSE(end.Connected());
  EXPECT_TRUE(end.Connection) << "until its end is told";
  EXPECT_FALSE(end.Send(LogOutMessage()));
  ASSERT_TRUE(Until([this] { return server.Connections.empty() && !client.Client->Connection; }));
  EXPECT_TRUE(told.find("disconnected ") != told.npos && told.find("left1 ") != told.npos) << told;

  Connect();
  // Ids aren't used again: the first connection was 1, so the new one is 2.
  EXPECT_EQ(ClientId(), 2);
  server.Stop();
  ASSERT_TRUE(Until([this] { return !client.Client->Connection; }));
}

TEST_F(EndpointTest, SeveralMessagesAndSeveralClients) {
  Connect();
  TcpTransportClient other(1'000);
  other.Connect("127.0.0.1", server.Port());
  // The fixture doesn't know this second client, so every wait that needs it must update it in its
  // own condition.
  ASSERT_TRUE(Until([&] { return other.Update(), other.Connected() && server.Connections.size() == 2; }));
  int heard = 0;
  for (NetworkClient* end : {client.Client.get(), static_cast<NetworkClient*>(&other)})
    end->Messages.AddListener<UserFeed>([&](int, const UserFeed&) { ++heard; });
  MessageBatch batch;
  ExpectLine("No batched data to send");
  EXPECT_FALSE(client.Client->Send(0, batch));
  batch.Write(UserFeed()).Write(UserFeed());
  // The unknown 77 makes the result false but doesn't stop the sending, as 2 comes after it and
  // still gets the batch. Two messages for each of two clients bring heard to 4.
  EXPECT_FALSE(server.Send(std::array{1, 77, 2}, batch)) << "one isn't there";
  EXPECT_TRUE(Until([&] { return other.Update(), heard == 4; })) << "the others hear it";
}

TEST_F(EndpointTest, ErrorMessagesAreLogged) {
  Connect();
  server.Send(ClientId(), ToMessage(InternalErrorCode::TooManyRequests, "slowly"));
  ExpectLine("Error message received 0 ErrorCode : TooManyRequests\nMessage : slowly");
  server.Send(ClientId(), ToMessage(ErrorCode::Forbidden));
  ExpectLine("Error message received 0 ErrorCode : 403");
  Settle();
  EXPECT_TRUE(client.Client->Connected());
}

TEST_F(EndpointTest, WhatABackendWritesIsQuotedInPart) {
  Connect();
  const Text flood = std::string(1'000, 'x') + std::string(10'000, '\n');
  // The plain error message logs the first line. The response logs the other two, as it names no
  // query it belongs to.
  for (const char* line : {"Error message received", "QueryId is not defined", "QueryError"}) ExpectLine(line);
  server.Send(ClientId(), ToMessage(ErrorCode::Forbidden, flood));
  server.Send(ClientId(), ErrorResponse{.message = flood});
  Settle();
  ASSERT_EQ(lines.size(), 3u);
  for (const std::string& line : lines) EXPECT_LE(line.size(), 200u);
}

// The backend goes away for a while and the game tries to reach it again and again.
TEST_F(EndpointTest, NoFrameWaitsForTheNetwork) {
  // Counts the threads of this process, which Linux lists as one directory entry each.
  auto threads = [] {
    using std::filesystem::directory_iterator;
    return std::distance(directory_iterator("/proc/self/task"), directory_iterator());
  };
  auto before = threads();
  Connect();
  server.Stop();
  ASSERT_TRUE(Until([this] { return !client.Client->Connection; }));
  using Real = std::chrono::steady_clock;
  Real::duration longest{};
  for (int attempt = 0; attempt < 10; ++attempt) {
    // Only the three calls a game makes in a frame are timed. Pass(7) stays outside, as it is
    // there to let the attempt fail.
    auto start = Real::now();
    client.Client->Disconnect();
    client.Start(attempt % 2 ? "nowhere.invalid" : "127.0.0.1", 1);  // nobody is there
    client.Update();
    longest = std::max(longest, Real::now() - start);
    Pass(7);
    EXPECT_FALSE(client.Client->Connected());
  }
  EXPECT_LT(longest, std::chrono::milliseconds(500));
  client.Client->Disconnect();
  server.Start(0);
  Connect();
  client.Client->Disconnect();
  server.Stop();
  // The server was already running when before was counted, so with both ends stopped the number
  // must fall below it, not just return to it.
  EXPECT_TRUE(Until([&] { return threads() < before; })) << "threads are left";
}

// ---- Keep-alive

TEST_F(EndpointTest, FloodsEndTheConnection) {
  net::TcpServer crowd;
  crowd.Start(0);
  NetworkClient& end = *client.Client;
  int heard = 0;
  end.Messages.AddListener<UserFeed>([&](int, const UserFeed&) { ++heard; });
  end.Connect("127.0.0.1", crowd.Port());
  ASSERT_TRUE(Until([&] { return end.Connected() && !crowd.ClientAddress(1).IsAbsent(); }));
  // Moving time on by 5.25 seconds first puts each burst into a counting period of its own. Every
  // batch holds one message, so count is the number of messages heard.
  auto burst = [&](int count) {
    world.Frame(5.25);
    heard = 0;
    for (int i = 0; i < count; ++i) crowd.Send(1, MessageBatch().Write(UserFeed()).ToArraySegment());
    EXPECT_TRUE(Until([&] { return heard == count; }));
    end.Update();
  };
  burst(250);
  burst(251);
  EXPECT_TRUE(end.Connected()) << "not before the period is over";
  ExpectLine("Connection : 0 is spamming with messages, disconnecting. 251 > 250");
  // The 251 messages are judged only now that their period has ended. This burst's own message
  // belongs to the next period, so the line says 251 and not 252.
  burst(1);
  EXPECT_FALSE(end.Connected());
}

TEST_F(EndpointTest, SilenceEndsTheConnection) {
  net::TcpServer silent;
  silent.Start(0);
  NetworkClient& end = *client.Client;
  end.Connect("127.0.0.1", silent.Port());
  ASSERT_TRUE(Until([&] { return end.Connected(); }));
  std::vector<double> pings;
  double start = Time::time();
  // A rise of currentPingAttempts marks a ping. The limit of 60 seconds ends the loop should the
  // connection never break.
  for (int attempts = 0; end.Connected() && Time::time() < start + 60; end.Update()) {
    if (end.Connection->currentPingAttempts > attempts) pings.push_back(Time::time() - start);
    attempts = end.Connection->currentPingAttempts;
    world.Frame(0.25);
  }
  ASSERT_EQ(pings.size(), 5u);
  // Pings are due at 10, 12.25, 14.5, 16.75 and 19 seconds. The connection ends one more interval
  // later, at 21.25.
  for (int i = 0; i < 5; ++i) EXPECT_NEAR(pings[size_t(i)], 10 + 2.25 * i, 0.01) << i;
  EXPECT_NEAR(Time::time() - start, 21.25, 0.01);
}

TEST_F(EndpointTest, PingsKeepItAndMeasureIt) {
  Connect();
  // Far longer than the 21.25 seconds after which a silent peer is dropped, so only answered pings
  // can have kept the connection.
  Pass(60);
  ASSERT_TRUE(client.Client->Connected());
  EXPECT_TRUE(client.Client->Connection->Ping.initialized);
  EXPECT_LT(client.Client->Connection->Ping.Value, 1);
  EXPECT_EQ(client.Client->Connection->currentPingAttempts, 0);
}

TEST_F(EndpointTest, APauseIsNoSilence) {
  Connect();
  client.Client->KeepAlive->Pause(*client.Client->Connection, 120);
  // A pause moves the server's last inbound time into the future, which shows that the message has
  // arrived.
  ASSERT_TRUE(Until([this] { return server.Connections.begin()->second.LastInboundTimestamp > Time::time(); }));
  // Only the server is updated, so the client answers no pings. After 125 seconds the silence has
  // lasted 5 beyond the pause, less than the 10 that bring the first ping.
  for (double end = Time::time() + 125; Time::time() < end; server.Update()) world.Frame(0.25);  // the phone sleeps
  EXPECT_FALSE(server.Connections.empty());
  EXPECT_EQ(server.Connections.begin()->second.currentPingAttempts, 0);
  // Now the silence reaches 35 seconds beyond the pause, well past the 21.25 that end a
  // connection.
  for (double end = Time::time() + 30; Time::time() < end; server.Update()) world.Frame(0.25);
  EXPECT_TRUE(server.Connections.empty()) << "it never woke up";
}

TEST_F(EndpointTest, NobodyPausesForEver) {
  Connect();
  NetworkConnection& connection = server.Connections.begin()->second;
  // Infinite, undefined and negative lengths count as no pause: the last inbound time is the
  // present, not a moment ahead.
  for (double seconds : {HUGE_VAL, -HUGE_VAL, std::nan(""), -5.0}) {
    client.Client->Send(PasueKeepAliveMessage{.seconds = seconds});
    Settle();
    EXPECT_EQ(connection.LastInboundTimestamp, Time::time()) << seconds;
  }
  // A finite length that is too big is cut to MaxPause instead of being dropped.
  client.Client->Send(PasueKeepAliveMessage{.seconds = 1e9});
  double end = Time::time() + server.KeepAlive->MaxPause;
  EXPECT_TRUE(Until([&] { return connection.LastInboundTimestamp == end; }));
}

}  // namespace
}  // namespace game::tessel
