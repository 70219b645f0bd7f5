/*
 * Runs TcpClient and TcpServer against each other over the loopback, and each of them against bare
 * sockets where the bytes or the silence of the other side matter. The fixture's callbacks write
 * what happens into told and received, and the tests wait by ticking both ends until a condition
 * holds. First come framing, limits and the order of events, then connecting anew and servers that
 * don't answer. A second fixture brings crowds from many addresses to check who is let in and who
 * has to make room. The last tests cover full queues and sending from several threads.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <list>
#include <thread>

#include "net/tcp/TcpClient.h"
#include "net/tcp/TcpServer.h"
#include "support/TestWorld.h"

namespace net {
namespace {

using Real = std::chrono::steady_clock;
using Body = std::vector<uint8_t>;
// The longest body the client sends or accepts; in hex 0x0FFDC0, so a length head of 0x0FFDC1 is
// one too many.
constexpr int kLimit = 1'048'000;

// A client and a server on this machine; what happens to them is written down in order.
class TcpTest : public engine::TestWorld {
 public:
  TcpTest() {
    client.onConnected = [this] { told += "connected "; };
    client.onDisconnected = [this] { told += "disconnected "; };
    // Both ends add to the same list, so its size counts the bodies of both directions together.
    client.onData = [this](std::span<const uint8_t> body) { received.emplace_back(body.begin(), body.end()); };
    // The blank behind the number ends the word, so that "left1 " isn't found in "left12 ".
    server.onConnected = [this](int id) { told += "joined" + std::to_string(id) + " "; };
    server.onDisconnected = [this](int id) { told += "left" + std::to_string(id) + " "; };
    server.onData = [this](int, std::span<const uint8_t> body) { received.emplace_back(body.begin(), body.end()); };
  }
  ~TcpTest() override {
    client.onDisconnected = {};  // it may connect anew
    client.Disconnect();
    server.Stop();
    // Threads may end a little after Disconnect and Stop, so the count is awaited rather than
    // compared once. It has to come down to what it was before anything connected.
    EXPECT_TRUE(Until([this] { return Threads() <= m_Threads; })) << "threads are left";
  }

  // The tests count on callbacks coming out of these two calls only: until somebody ticks, told
  // and received stay as they are.
  void Tick() {
    client.Tick(200);
    server.Tick(200);
  }
  // The condition is tested before the first tick, so one that already holds costs none. After 20
  // seconds the answer is false, and the caller has to check it.
  bool Until(const std::function<bool()>& test) {
    for (auto end = Real::now() + std::chrono::seconds(20); !test(); Tick()) {
      if (Real::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
  }
  bool UntilTold(std::string_view part) {
    return Until([&] { return told.find(part) != std::string::npos; });
  }
  // Port 0 lets the system choose a free port, which Port() then tells. The first connection of a
  // server has the id 1, which the tests use as it stands. told is emptied, so that they see only
  // what comes after the meeting.
  void Meet() {
    ASSERT_TRUE(server.Start(0));
    client.Connect("127.0.0.1", server.Port());
    ASSERT_TRUE(UntilTold("connected ") && UntilTold("joined"));
    told.clear();
  }

  TcpClient client{kLimit};
  TcpServer server;
  std::string told;
  std::vector<Body> received;

 private:
  // On Linux each entry in this directory is one thread of the process.
  static long Threads() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), std::filesystem::directory_iterator());
  }
  // With the first one the thread sanitizer starts its own.
  long m_Threads = (std::thread([] {}).join(), Threads());
};

// The other side as bare bytes.
class Peer {
 public:
  static constexpr int kDeaf = -1;  // its port is closed, yet nobody else can have it
  explicit Peer(int backlog = 1) {
    ::bind(m_Listening, reinterpret_cast<sockaddr*>(&m_Address), sizeof(m_Address));
    // Bound but not listening, the port refuses connections and yet can't be given to another
    // program meanwhile.
    if (backlog != kDeaf) ::listen(m_Listening, backlog);
    // The bind was made with port 0; this reads back the port that the system chose.
    socklen_t size = sizeof(m_Address);
    ::getsockname(m_Listening, reinterpret_cast<sockaddr*>(&m_Address), &size);
  }
  ~Peer() {
    ::close(m_Listening);
    Close();
  }
  uint16_t Port() const { return ntohs(m_Address.sin_port); }
  // Blocks until a connection is there, so the client has to be connecting already.
  void Accept() { m_Socket = ::accept(m_Listening, nullptr, nullptr); }
  // Leaving -1 behind lets the destructor close again without hitting a descriptor that has got
  // the same number since.
  void Close() { ::close(std::exchange(m_Socket, -1)); }
  void Send(const Body& bytes) { ASSERT_EQ(::send(m_Socket, bytes.data(), bytes.size(), 0), ssize_t(bytes.size())); }
  Body Receive(size_t size) {
    Body bytes(size);
    // MSG_WAITALL waits for the full size, since a single recv may give fewer bytes.
    EXPECT_EQ(::recv(m_Socket, bytes.data(), size, MSG_WAITALL), ssize_t(size));
    return bytes;
  }

 private:
  int m_Listening = ::socket(AF_INET, SOCK_STREAM, 0), m_Socket = -1;
  sockaddr_in m_Address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
};

TEST_F(TcpTest, APausedConnectionIsReadLater) {
  Meet();
  server.Pause(1, 1'000);
  client.Send(Body{1});
  auto end = Real::now() + std::chrono::milliseconds(50);
  // The condition is only the clock: this ticks for 50 ms, in which the paused body must not come
  // through.
  EXPECT_TRUE(Until([&] { return Real::now() > end; }));
  EXPECT_TRUE(received.empty());
  server.Pause(1, 0);
  EXPECT_TRUE(Until([&] { return received.size() == 1; }));
}

// A connection that is set aside gets no callbacks; its frames wait until Take fetches them. Only
// about as much as unhandled allows is read off the line, and the end is told after the last frame
// has been taken.
TEST_F(TcpTest, WhatIsSetAsideWaitsAsItCameAndHoldsBackTheRest) {
  TcpServer bounded({.send = 1'000, .receive = 1'000, .unhandled = 5'000});
  ASSERT_TRUE(bounded.Start(0));
  std::string heard;
  bounded.onConnected = [&](int id) { bounded.SetAside(id); };
  bounded.onData = [&](int, std::span<const uint8_t>) { heard += "data "; };
  bounded.onDisconnected = [&](int id) { heard += "left" + std::to_string(id); };
  client.Connect("127.0.0.1", bounded.Port());
  ASSERT_TRUE(UntilTold("connected "));
  // Each body is filled with its own number, by which the reader checks the order.
  for (uint8_t i = 0; i < 100; ++i) client.Send(Body(1'000, i));
  auto tickFor = [&](int ms) {
    for (auto end = Real::now() + std::chrono::milliseconds(ms); Real::now() < end;) bounded.Tick(200);
  };
  tickFor(50);
  EXPECT_EQ(heard, "");

  int frames = 0, parts = 0;
  // Gets what is left of the front frame and returns how much of it is used up. Of 1'000 bytes the
  // first call takes 600 and the second the other 400, which completes the frame; so there are two
  // parts to each.
  auto read = [&](std::span<const uint8_t> rest) -> size_t {
    EXPECT_EQ(rest[0], frames);
    ++parts;
    frames += rest.size() <= 600;
    return std::min<size_t>(rest.size(), 600);
  };
  while (bounded.Take(1, read)) {}
  EXPECT_GT(frames, 0);
  EXPECT_LT(frames, 10) << "so many were taken off the line";
  client.Disconnect();
  while (heard.empty()) {
    tickFor(1);
    // Taking frames makes room for more to be read from the line, until its end is reached and
    // told.
    while (bounded.Take(1, read)) {}
  }
  EXPECT_EQ(heard, "left1") << "after all that had arrived";
  EXPECT_EQ(parts, 2 * frames);
  EXPECT_FALSE(bounded.Take(1, read));
  // heard is destroyed before bounded, so the callback that writes to it goes first.
  bounded.onDisconnected = {};
}

TEST_F(TcpTest, WhoTakesNothingIsSentOnlySoMuch) {
  TcpServer bounded({.send = 100'000, .receive = 1'000, .unsent = 400'000});
  ASSERT_TRUE(bounded.Start(0));
  std::string fault;
  bounded.onConnected = [](int) {};
  bounded.onFault = [&](int, const engine::Text& line) { fault = line.Str(); };
  bounded.onDisconnected = [](int) {};
  // This socket never reads. Once the system's buffers are full, whatever the server sends piles
  // up in its own queue.
  const int deaf = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const sockaddr_in door{AF_INET, htons(bounded.Port()), {htonl(INADDR_LOOPBACK)}, {}};
  ASSERT_EQ(::connect(deaf, reinterpret_cast<const sockaddr*>(&door), sizeof(door)), 0);
  while (!bounded.IsOpen(1)) bounded.Tick(1);
  size_t most = 0;
  const auto end = Real::now() + std::chrono::seconds(4);  // before the line's patience ends
  // Send gives false when the queue would pass its bound, and with that the connection is closed
  // and its queue emptied. The fault itself is told in a later tick.
  while (bounded.Send(1, Body(100'000)) && Real::now() < end) {
    most = std::max(most, bounded.Unsent(1));
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the system takes some
  }
  // Proves that the queue did fill, and that the bound isn't reached far too early.
  EXPECT_GT(most, 200'000u);
  EXPECT_LE(most, 401'000u);
  EXPECT_FALSE(bounded.IsOpen(1));
  EXPECT_EQ(bounded.Unsent(1), 0u);
  while (fault.empty()) bounded.Tick(1);
  EXPECT_NE(fault.find("Too much waits to be sent"), std::string::npos) << fault;
  ::close(deaf);
}

TEST_F(TcpTest, FramesStandBehindTheirLength) {
  Peer peer;
  client.Connect("localhost", peer.Port());
  peer.Accept();
  ASSERT_TRUE(UntilTold("connected "));
  // Seven bytes go out behind a head of four, highest byte first, and the head doesn't count
  // itself: 0, 0, 0, 7.
  Body body = {0xE5, 0x37, 1, 0, 0, 0, 0x90};
  EXPECT_TRUE(client.Send(body));
  EXPECT_EQ(peer.Receive(11), (Body{0, 0, 0, 7, 0xE5, 0x37, 1, 0, 0, 0, 0x90}));
  peer.Send({0, 0});  // in pieces, as lines deliver them
  Tick();
  // The first piece ended within a head. This one completes it with a length of 1 and the body 5,
  // then brings a length of 2 and only half of its body.
  peer.Send({0, 1, 5, 0, 0, 0, 2, 6});
  Tick();
  peer.Send({7});
  peer.Close();
  ASSERT_TRUE(UntilTold("disconnected "));
  EXPECT_EQ(received, (std::vector<Body>{{5}, {6, 7}})) << "all that came before the end";
  EXPECT_EQ(told, "connected disconnected ");
}

TEST_F(TcpTest, TheLimitIsExact) {
  Meet();
  Body body(kLimit);
  // The pattern varies along the body, so that a lost or misplaced piece shows up.
  for (size_t i = 0; i < body.size(); ++i) body[i] = uint8_t(i * i >> 7);
  EXPECT_TRUE(client.Send(body));
  EXPECT_TRUE(server.Send(1, body));
  ASSERT_TRUE(Until([this] { return received.size() == 2; }));
  EXPECT_TRUE(received[0] == body && received[1] == body);

  body.push_back(0);
  EXPECT_FALSE(client.Send(body));
  EXPECT_FALSE(client.Send({}));
  EXPECT_TRUE(client.Connected()) << "refusing costs nothing";
  // The server sends one byte more than the client accepts, so the client ends the connection on
  // its side. That is why both ends are awaited and received stays at two.
  EXPECT_TRUE(server.Send(1, body)) << "its own limit is higher";
  ASSERT_TRUE(UntilTold("disconnected ") && UntilTold("left1 "));
  EXPECT_EQ(received.size(), 2u);
}

TEST_F(TcpTest, WrongLengthsEndTheConnection) {
  // The lengths are 0, 1'048'001, which is one above the limit, and the highest that four bytes
  // can hold. No body follows: the head alone has to end the connection.
  for (Body head : {Body{0, 0, 0, 0}, Body{0, 0x0F, 0xFD, 0xC1}, Body{0xFF, 0xFF, 0xFF, 0xFF}}) {
    Peer peer;
    told.clear();
    client.Connect("127.0.0.1", peer.Port());
    peer.Accept();
    peer.Send(head);
    EXPECT_TRUE(UntilTold("disconnected ")) << int(head[3]);
    EXPECT_EQ(told, "connected disconnected ");
  }
  EXPECT_TRUE(received.empty());
}

TEST_F(TcpTest, DisconnectedComesOnceWhoeverEndsIt) {
  Meet();
  client.Disconnect();
  EXPECT_FALSE(client.Connected());
  EXPECT_FALSE(client.Send(Body{1}));
  EXPECT_EQ(told, "") << "not before the tick";
  EXPECT_EQ(lines, std::vector<std::string>()) << "who answers what came before the end has done nothing wrong";
  client.Disconnect();
  ASSERT_TRUE(UntilTold("disconnected ") && UntilTold("left1 "));

  client.Connect("127.0.0.1", server.Port());
  client.Connect("127.0.0.1", server.Port());  // refused with a warning
  ASSERT_TRUE(UntilTold("joined2 ")) << "no id comes twice";
  EXPECT_EQ(server.ClientAddress(2), "127.0.0.1");
  EXPECT_TRUE(server.ClientAddress(1).IsAbsent());
  EXPECT_FALSE(server.Disconnect(1));
  EXPECT_TRUE(server.Disconnect(2));
  ASSERT_TRUE(UntilTold("left2 "));
  // The client may or may not have told its end by now. The Disconnect below meets a connection
  // that the server has already ended, and told may hold one more word at most, not two.
  told.clear();
  Tick();
  client.Disconnect();
  EXPECT_TRUE(Until([this] { return !client.Connected(); }));
  Tick();
  EXPECT_LE(told.size(), std::string("disconnected ").size()) << told;

  uint16_t port = server.Port();
  server.Stop();
  EXPECT_FALSE(server.Active());
  EXPECT_TRUE(server.Start(port)) << "at once, on the same port";
  ExpectLine("no server on port");
  // The port is taken by the server just started, so a second one must fail. The line it logs is
  // announced beforehand.
  EXPECT_FALSE(TcpServer().Start(port));
}

TEST_F(TcpTest, CallbacksMayConnectAnew) {
  Meet();
  int times = 0;
  // The first of the five bodies ends the connection from within its own callback and opens the
  // next. The other four belong to the old one and must not come through.
  client.onData = [&](std::span<const uint8_t>) {
    ++times;
    client.Disconnect();
    client.Connect("127.0.0.1", server.Port());
  };
  for (int i = 0; i < 5; ++i) server.Send(1, Body{1});
  ASSERT_TRUE(UntilTold("joined2 ") && UntilTold("connected "));
  EXPECT_EQ(times, 1) << "what the former one still had to tell is dropped";
  EXPECT_EQ(told.find("disconnected "), std::string::npos) << told;

  // Connecting from within onDisconnected has to work too, while that end is still being told.
  client.onDisconnected = [&] { client.Connect("127.0.0.1", server.Port()); };
  server.Disconnect(2);
  EXPECT_TRUE(UntilTold("joined3 "));
}

// Neither a closed port nor a host that never answers holds up a frame, however often the game tries.
TEST_F(TcpTest, TheServerMayBeAway) {
  Peer closed(Peer::kDeaf);
  client.Connect("127.0.0.1", closed.Port());
  ASSERT_TRUE(UntilTold("disconnected "));
  EXPECT_EQ(told, "disconnected ");

  ::setenv("RES_OPTIONS", "timeout:1 attempts:1", 1);  // for the look-up, whose thread this test waits for
  Peer silent(0);
  std::vector<std::unique_ptr<TcpClient>> crowd;  // in front of its door, so that nobody else comes in
  // With a backlog of 0 and nobody accepting, these four fill the queue, and later attempts get no
  // answer at all.
  for (int i = 0; i < 4; ++i) crowd.emplace_back(new TcpClient(kLimit))->Connect("127.0.0.1", silent.Port());
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  Real::duration longest{};
  for (int i = 0; i < 40; ++i) {
    auto start = Real::now();
    Tick();
    client.Disconnect();
    // One round in the middle needs a look-up that fails, since resolving a name must not hold up
    // a frame either.
    client.Connect(i == 20 ? "nowhere.invalid" : "127.0.0.1", silent.Port());
    longest = std::max(longest, Real::now() - start);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_FALSE(client.Connected());
  }
  EXPECT_LT(longest, std::chrono::milliseconds(500)) << "waiting for any of them takes seconds";

  client.Disconnect();
  // After forty attempts given up halfway, the same client still connects as usual.
  Meet();
}

// From many addresses: 1 is 127.0.0.2.
struct TcpCrowdTest : TcpTest {
  TcpCrowdTest() {
    EXPECT_TRUE(server.Start(0));
    server.onConnected = [&](int) { ++joined; };
    server.onDisconnected = [&](int id) { left.push_back(id); };
  }
  ~TcpCrowdTest() override {
    for (int socket : crowd) ::close(socket);
    // left is gone when the base class ticks on in its destructor, so the callback that fills it
    // is dropped here.
    server.onDisconnected = {};
  }
  // Each socket is bound to its own loopback address before it connects, which makes it a
  // different visitor to the server. The tick after each one lets them join in order, and the
  // tests rely on those ids.
  int Connect(uint32_t host, int times = 1) {  // gives the last one's socket
    const sockaddr_in door{AF_INET, htons(server.Port()), {htonl(INADDR_LOOPBACK)}, {}};
    const sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK + host)}, {}};
    while (times-- > 0) {
      int socket = crowd.emplace_back(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
      EXPECT_EQ(::bind(socket, reinterpret_cast<const sockaddr*>(&own), sizeof(own)), 0);
      EXPECT_EQ(::connect(socket, reinterpret_cast<const sockaddr*>(&door), sizeof(door)), 0);
      Tick();
    }
    return crowd.back();
  }

  std::vector<int> crowd, left;
  int joined = 0;
};

TEST_F(TcpCrowdTest, StrangersGetSoManyConnectionsAndTheHostHasItsOwn) {
  server.onConnected = [&](int id) {
    server.KeepPlace(id);
    ++joined;
  };
  // Of 130 from one address 100 get in. The other 30 are refused, yet the line about it is logged
  // once.
  Connect(1, 130);
  const std::string refusal = "TCP: Too many connections: refused 127.0.0.2";
  ASSERT_TRUE(Until([&] { return joined == 100 && std::ranges::count(lines, refusal) == 1; }));
  for (uint32_t host = 2; host <= 6; ++host) Connect(host, 90);
  client.Connect("127.0.0.1", server.Port());
  ASSERT_TRUE(UntilTold("connected ")) << "the host's own programs always get in";
  EXPECT_TRUE(Until([&] { return joined == 501; }));

  for (int socket : std::exchange(crowd, {})) ::close(socket);
  ASSERT_TRUE(Until([&] { return left.size() == 500; }));
  Connect(1);
  EXPECT_TRUE(Until([&] { return joined == 502; }));
}

TEST_F(TcpCrowdTest, WhoSaysNothingMakesRoomForNewcomers) {
  const uint8_t word[] = {0, 0, 0, 1, 7};
  // Number 1 says something, and number 2 gets its place kept below, so the oldest that may be
  // sent away is number 3.
  ASSERT_EQ(::send(Connect(1), word, sizeof(word), 0), ssize_t(sizeof(word)));
  Connect(1, 99);
  for (uint32_t host = 2; host <= 5; ++host) Connect(host, 90);
  // 100 from the first address, four times 90 and these 40 make 500: both the address and the
  // whole house are full.
  Connect(6, 40);
  ASSERT_TRUE(Until([&] { return joined == 500 && received.size() == 1; }));
  server.KeepPlace(2);
  std::this_thread::sleep_for(std::chrono::milliseconds(1'100));  // a newcomer has so long to say something
  Connect(1);
  ASSERT_TRUE(Until([&] { return joined == 501 && !left.empty(); }));
  EXPECT_EQ(left, std::vector{3}) << "the oldest at his address that hasn't begun to log in";
  // This address has nobody who could go, so the one with the most has to give: the first, which
  // still has 100, loses number 4.
  Connect(7);
  ASSERT_TRUE(Until([&] { return joined == 502 && left.size() == 2; }));
  EXPECT_EQ(left[1], 4) << "the oldest at the address that holds the most";
  EXPECT_TRUE(lines.empty());
}

// Each holds a file, and with too many of them he can't load the arena either.
TEST_F(TcpCrowdTest, NoLinesPileUpWhileTheHostStandsStill) {
  // The listing itself holds a file open, but in both counts, so the difference isn't touched by
  // it.
  auto files = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
  const auto before = files();
  const sockaddr_in door{AF_INET, htons(server.Port()), {htonl(INADDR_LOOPBACK)}, {}};
  const sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK + 1)}, {}};
  // No tick happens in these five rounds, so whatever keeps the number down works without one. The
  // pauses make the earlier, silent lines old enough to be sent away.
  for (int second = 0; second < 5; ++second) {
    for (int i = 0; i < 100; ++i) {
      const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
      ::bind(socket, reinterpret_cast<const sockaddr*>(&own), sizeof(own));
      ::connect(socket, reinterpret_cast<const sockaddr*>(&door), sizeof(door));
      crowd.push_back(socket);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1'100));
  }
  for (int socket : std::exchange(crowd, {})) ::close(socket);
  // The test has closed its own ends by now, so what is left over are the server's.
  EXPECT_LE(files() - before, 300);
  ASSERT_TRUE(Until([&] { return joined >= 100 && left.size() == size_t(joined); }));
  Connect(1);
  EXPECT_TRUE(Until([&] { return left.size() + 1 == size_t(joined); })) << "whoever comes then gets in";
}

// Also if its turn to be heard hasn't come.
TEST_F(TcpCrowdTest, ALineThatHasMadeRoomIsGoneAtOnce) {
  // Nobody calls Take here, so the end must be told without waiting for a reader.
  server.onConnected = [&](int id) {
    server.SetAside(id);
    ++joined;
  };
  Connect(1, 100);
  ASSERT_TRUE(Until([&] { return joined == 100; }));
  std::this_thread::sleep_for(std::chrono::milliseconds(1'100));
  Connect(1);
  EXPECT_TRUE(Until([&] { return left == std::vector{1}; }));
}

TEST_F(TcpCrowdTest, NobodyPausesForWhoHasLeft) {
  Connect(1);
  ASSERT_TRUE(Until([&] { return joined == 1; }));
  server.Pause(1, 1'000);
  constexpr size_t kWords = 2'000;
  std::vector<uint8_t> words;
  // Each word is a full frame with a body of one byte, 10'000 bytes in all.
  for (size_t i = 0; i < kWords; ++i) words.insert(words.end(), {0, 0, 0, 1, 7});
  ASSERT_EQ(::send(crowd[0], words.data(), words.size(), 0), ssize_t(words.size()));
  ::close(std::exchange(crowd, {})[0]);
  // The pause was meant for a living connection. Once the other side has closed, sending to it
  // fails, and the words that had arrived are handed out before its end is told.
  ASSERT_TRUE(Until([&] { return !server.Send(1, Body{1}); })) << "he takes no answers any more";
  EXPECT_TRUE(Until([&] { return left.size() == 1; }));
  EXPECT_EQ(received.size(), kWords) << "what he had sent is still done";
}

TEST_F(TcpTest, QueuesHaveAnEnd) {
  Meet();
  for (int i = 0; i < 10'100; ++i) {
    client.Send(Body{1});
    // The short rests let the client's own queue drain, so that it is the server's that fills up.
    // That one holds 10'000 bodies; the next one ends the connection, and those already held are
    // still handed out.
    if (i % 500 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  while (client.Connected()) std::this_thread::yield();  // the server handles nothing meanwhile
  ASSERT_TRUE(UntilTold("left1 "));
  EXPECT_EQ(received.size(), 10'000u);

  Peer deaf;
  client.Connect("127.0.0.1", deaf.Port());
  ASSERT_TRUE(Until([this] { return client.Connected(); }));
  int sent = 0;
  while (sent < 100'000 && client.Send(Body(1'000))) ++sent;
  // The peer never reads, so this is the client's sending queue plus whatever the system's buffers
  // took. When it is full, Send fails and the connection is over.
  EXPECT_GE(sent, 10'000);
  EXPECT_LT(sent, 100'000);
  EXPECT_FALSE(client.Connected());
}

// One tick hands out only so many bytes. After a large body of 1'048'000 it stops; three middling
// ones make 900'000, so a fourth still goes along. The last three come with the end.
TEST_F(TcpTest, WhatComesInMassesIsHandedOutBitByBitAlsoAfterTheEnd) {
  Meet();
  constexpr int kLarge = 3, kMiddling = 7;
  for (int i = 0; i < kLarge; ++i) server.Send(1, Body(kLimit));
  for (int i = 0; i < kMiddling; ++i) server.Send(1, Body(300'000));
  while (server.Unsent(1) > 0) std::this_thread::yield();
  server.Disconnect(1);
  while (client.Connected()) std::this_thread::yield();
  std::vector<size_t> each;
  while (told.empty()) {
    client.Tick(200);
    each.push_back(std::exchange(received, {}).size());
  }
  EXPECT_EQ(each, (std::vector<size_t>{1, 1, 1, 4, 3}));
  EXPECT_EQ(told, "disconnected ");
}

TEST_F(TcpTest, AnyThreadMaySend) {
  Meet();
  std::vector<std::thread> threads;
  for (uint8_t i = 0; i < 4; ++i)
    threads.emplace_back([this, i] {
      // Each body is filled with the number of its thread, so two bodies mixed up on the line
      // would show as different bytes in one. The order between threads isn't checked.
      for (int n = 0; n < 500; ++n) client.Send(Body(size_t(1 + n), i));
    });
  for (std::thread& thread : threads) thread.join();
  ASSERT_TRUE(Until([this] { return received.size() == 2'000; }));
  for (const Body& body : received) ASSERT_EQ(body, Body(body.size(), body[0]));

  // Nothing is compared here. The thread keeps sending while the connection is torn down and made
  // anew under it, which has to end without a crash or a standstill.
  std::thread sender([this] {
    for (int n = 0; n < 2'000; ++n)
      if (client.Connected()) client.Send(Body{1});
  });
  for (int i = 0; i < 20; ++i) {
    client.Disconnect();
    client.Connect("127.0.0.1", server.Port());
    Tick();
  }
  sender.join();
}

}  // namespace
}  // namespace net
