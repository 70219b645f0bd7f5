/*
 * Tests the game's connections over real ENet sockets on this machine. Most tests use the
 * EnetConnection fixture, which runs several worlds in one process: World::Use makes one of them
 * current, and frames are run by hand so that a test decides who stands still. Lost datagrams are
 * imitated with ENet's intercept callback, strangers with raw sockets or ENet hosts of their own.
 * That callback is a plain function pointer, so what it needs is kept in static variables. The
 * last test instead forks a host and two clients, which keep step through frame counters in shared
 * memory.
 */
#include <enet/enet.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <random>
#include <thread>

#include "Fighter.h"
#include "engine/world/Resources.h"
#include "net/Connection.h"
#include "net/EnetTransport.h"
#include "net/Message.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkManager.h"
#include "net/NetworkSettings.h"
#include "net/Wire.h"
#include "support/TestWorld.h"

namespace net {
namespace {

using Real = std::chrono::steady_clock;
using Frames = std::array<std::atomic<int>, 3>;  // of each process

// Seconds of frames.
constexpr double kCut = 6, kHealed = 12, kEnd = 13.5, kOver = 15;

// One process of the match. It keeps real time, but waits for the others when a busy machine holds them up.
class Process {
 public:
  // The index picks the counter that this process advances; it reads the others to keep step. The
  // manager is created in the body, when the world already exists.
  Process(Frames& frames, int index) : m_Frames(frames), m_Own(frames[size_t(index)]) {
    manager = NewObject("Network")->AddComponent<NetworkManager>();
  }
  // Runs frames until the given time, counted in frames rather than by the clock. The counter
  // lives on between calls, so the next call goes on where this one stopped.
  void RunUntil(double end) {
    for (; (s_Now = m_Own * kStep) < end; ++m_Own) {
      world.Frame();
      ENetHost* host = static_cast<EnetTransport&>(*manager->sett->transport).Host();
      // There may be no host before the start and after the stop. Setting the callback in each
      // frame also covers a host that was created during the last one.
      if (host) host->intercept = &Drop;
      // Frames are at least 20 ms apart. After a delay the next one is reckoned from now, so lost
      // time isn't made up by a burst of frames.
      std::this_thread::sleep_until(m_Next = std::max(m_Next + std::chrono::milliseconds(20), Real::now()));
      // With n frames done, waits until nobody has fewer than n. So no process gets more than one
      // frame ahead of another that still runs.
      while (std::ranges::any_of(m_Frames, [this](int frames) { return frames < m_Own; }))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // Declared before the manager, so that it is built first and destroyed last.
  World world{Settings()};
  Ref<NetworkManager> manager;

 private:
  static WorldSettings Settings() {
    WorldSettings settings = TestWorld::Settings();
    settings.content = "tests/net/content";
    return settings;
  }
  // One of five, but not each fifth: that could be the same message again and again.
  static int Drop(ENetHost*, ENetEvent*) { return (s_Now > kCut && s_Now < kHealed) || s_Luck() % 5 == 0; }

  // Static because Drop receives nothing but ENet's own arguments. After the fork each process has
  // its own copy, so the time and the luck of one don't touch the others. The generator has its
  // default seed and draws the same numbers in each run.
  static inline double s_Now = 0;
  static inline std::minstd_rand s_Luck;
  const Frames& m_Frames;
  std::atomic<int>& m_Own;
  Real::time_point m_Next = Real::now();
};

// The score becomes 2 at 6.5 seconds and 3 at 11, both within the outage from 6 to 12. Clients
// must therefore keep 1 until it ends and then arrive at 3. The server stops at 13.5, which leaves
// 1.5 seconds for the clients to hear of it.
int Host(Process process, uint16_t port) {
  process.manager->StartServer(port);
  auto fighter = Clone(Resources::Load<Fighter>("Prefabs/Net/Fighter"));
  NetworkServer::Spawn(fighter->GetObject());
  fighter->score = 1;
  process.RunUntil(kCut + 0.5);
  fighter->score = 2;
  process.RunUntil(kHealed - 1);
  fighter->score = 3;
  process.RunUntil(kEnd);
  process.manager->StopServer();
  process.RunUntil(kOver);
  return 0;
}

// The result becomes the exit status of the process, so each number tells which check failed.
int Client(Process process, uint16_t port) {
  process.manager->StartClient("127.0.0.1", port);
  // Gives -1 as long as the host's object hasn't been spawned here, so that a missing object is
  // told from a wrong score.
  auto score = [] {
    NetworkIdentity* identity = NetworkIdentity::Find(1);
    return identity ? int(identity->Get<Fighter>()->score) : -1;
  };
  process.RunUntil(kCut);
  if (score() != 1) return 1;
  // Just before the outage ends, the changes to 2 and 3 must not have come through.
  process.RunUntil(kHealed - 0.2);
  if (score() != 1) return 2;
  // One second after the outage the newest value has to be there.
  process.RunUntil(kHealed + 1);
  if (score() != 3) return 3;
  process.RunUntil(kOver);
  return NetworkManager::Peer() == PeerType::None ? 0 : 4;  // it was told of the end
}

// The manager must have been started and must use EnetTransport: the cast isn't checked, and
// without a host there is nothing to refer to.
ENetHost& LineOf(const Ref<NetworkManager>& manager) {
  return *static_cast<EnetTransport&>(*manager->sett->transport).Host();
}

struct Guest {
  World world{TestWorld::Settings()};
  Ref<NetworkManager> manager;
  int heard = 0;
};

// Two worlds of this process, on real sockets.
struct EnetConnection : testing::Test {
  // The new object belongs to the world that is current, so the given one is made current until
  // the function returns.
  Ref<NetworkManager> AddManager(World& world) {
    World::Use use(world);
    return NewObject("Network")->AddComponent<NetworkManager>();
  }
  // Runs frames of host and client, up to 500 with 10 ms of sleep after each, so it gives up after
  // a little more than five seconds. The test is asked with the given world current. It is asked
  // once more for the result, so one that has come true must stay true.
  template <class Test>
  bool WaitFor(World& world, Test test) {
    World::Use use(world);
    for (int i = 0; i < 500 && !test(); ++i) {
      World::RunAll({&host, &client}, kStep);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return test();
  }

  void ComeWhileTheHostStandsStill() {
    {
      World::Use use(host);
      server->StartServer(port);
    }
    {
      World::Use use(client);
      player->StartClient("127.0.0.1", port);
    }
    // One frame for the question, two of the host for the answer, two of the client to take it.
    // After that the host runs no frame for 3.1 seconds, and what the client sent last lies unread
    // in its socket.
    client.Frame();
    for (int i = 0; i < 2; ++i) host.Frame();
    for (int i = 0; i < 2; ++i) client.Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(3'100));
  }

  // To the host; devices behind one router have the same address.
  ENetSocket Open(const char* from = "127.0.0.1") {
    // ENet keeps the address in network byte order but the port in that of the machine, hence the
    // conversion of just one. The near port stays 0, so the system picks a free one.
    ENetAddress near{}, far{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
    enet_address_set_host_ip(&near, from);
    const ENetSocket socket = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
    // Lets the tests read until nothing is left without getting stuck.
    enet_socket_set_option(socket, ENET_SOCKOPT_NONBLOCK, 1);
    enet_socket_bind(socket, &near);
    // Fixes the other end, so that send needs no address and recv yields what comes from the host
    // alone. The caller has to destroy the socket, unless an ENet host takes it over.
    enet_socket_connect(socket, &far);
    return socket;
  }

  // The worlds stand before the managers, which are created in them and go first at the end.
  World host{TestWorld::Settings()}, client{TestWorld::Settings()};
  Ref<NetworkManager> server = AddManager(host), player = AddManager(client);
  // Derived from the process id, so that test processes running side by side seldom meet: 25000 %
  // 12000 = 1000 gives port 21000.
  uint16_t port = uint16_t(20'000 + getpid() % 12'000);  // below those that the system hands out
};

TEST_F(EnetConnection, HostsAreFoundByTheirNames) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  player->StartClient("localhost", port);
  EXPECT_TRUE(WaitFor(client, &NetworkClient::IsConnected));
  player->StopClient();
  // Names under .invalid are reserved and never resolve, so the client has to give up by itself.
  player->StartClient("nobody.invalid", port);
  EXPECT_TRUE(WaitFor(client, [] { return !NetworkClient::IsActive(); }));
}

TEST_F(EnetConnection, BothSidesLearnWhyAConnectionEnded) {
  std::string told, heard;  // to the client, by the host
  auto note = [](std::string& notes) { return [&](Connection* ended) { notes += EnumText(ended->endReason) + " "; }; };
  // Makes the host's world current for one piece of work; afterwards the client's is current
  // again.
  auto onHost = [&](auto work) {
    World::Use use(host);
    work();
  };
  onHost([&] {
    NetworkManager::OnServerDisconnected->Add(note(heard));
    server->StartServer(port);
  });
  World::Use use(client);
  NetworkManager::OnClientDisconnected->Add(note(told));
  auto join = [&] {
    player->StartClient("127.0.0.1", port);
    EXPECT_TRUE(WaitFor(client, &NetworkClient::IsConnected));
    EXPECT_TRUE(WaitFor(host, [] { return !NetworkServer::Connections().IsEmpty(); }));
  };
  // Waits for both sides, so that the next round doesn't start with a connection left over from
  // this one.
  auto awaitEnd = [&] {
    EXPECT_TRUE(WaitFor(client, [] { return !NetworkClient::IsActive(); }));
    EXPECT_TRUE(WaitFor(host, [] { return NetworkServer::Connections().IsEmpty(); }));
  };

  join();
  player->StopClient();
  awaitEnd();
  join();
  onHost([] { NetworkServer::Connections().First()->Expel("It is a test."); });
  awaitEnd();
  // With no places at all, the next client is turned away. It isn't started through join, which
  // expects it to get in.
  onHost([&] { server->sett->maxConnections = 0; });
  player->StartClient("127.0.0.1", port);
  awaitEnd();
  // A single place is enough for the next join only if the earlier connections have given theirs
  // back.
  onHost([&] { server->sett->maxConnections = 1; });
  join();
  onHost([&] { server->StopServer(); });
  awaitEnd();
  // The client learns of four endings, the host of two: whoever was refused never counted as a
  // connection, and the host's own stop doesn't raise its event.
  EXPECT_EQ(told, "Left Expelled Full Ended ");
  EXPECT_EQ(heard, "Left Expelled ");
  EXPECT_EQ(ToEndReason(99), EndReason::Lost) << "a later version may know more";
}

TEST_F(EnetConnection, WhoHasAnotherVersionIsToldSo) {
  World::Use use(host);
  server->StartServer(port);
  for (enet_uint32 version : {0u, wire::kVersion + 1}) {  // the oldest games gave none
    ENetAddress address{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
    ENetHost* other = enet_host_create(nullptr, 1, 2, 0, 0);
    // The last argument travels with the question and carries the version.
    enet_host_connect(other, &address, 2, version);
    ENetEvent event{};
    auto isTold = [&] {
      // The timeout is 0, as the host under test runs on this same thread and couldn't answer a
      // call that waits. After the disconnect ENet isn't asked again, which would overwrite the
      // event and the reason in it.
      if (event.type != ENET_EVENT_TYPE_DISCONNECT) enet_host_service(other, &event, 0);
      return event.type == ENET_EVENT_TYPE_DISCONNECT;
    };
    EXPECT_TRUE(WaitFor(host, isTold));
    EXPECT_EQ(ToEndReason(event.data), EndReason::OtherVersion);
    EXPECT_TRUE(NetworkServer::Connections().IsEmpty());
    enet_host_destroy(other);
  }
}

// Some change may have come without a new number.
TEST_F(EnetConnection, AHostWhoseFirstWordsCantBeReadHasAnotherVersion) {
  World::Use use(client);
  player->StartClient("127.0.0.1", port);  // the first one says where ENet takes its memory
  player->StopClient();
  std::vector<EndReason> told;
  // Added after the first round, whose ending would otherwise be noted as well.
  NetworkManager::OnClientDisconnected->Add([&](Connection* ended) { told.push_back(ended->endReason); });
  ENetAddress address{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
  ENetHost* other = enet_host_create(&address, 1, 2, 0, 0);
  ASSERT_TRUE(other);
  const uint16_t scene = WireId(wire::kScene);
  // Each begins with a length. The first names the scene message, low byte first, but has one byte
  // left where its number needs more. The second has a type that nobody knows, and the third
  // announces 99 bytes with none behind it.
  const std::vector<uint8_t> cutOff{3, uint8_t(scene), uint8_t(scene >> 8), 1}, unknownType{3, 7, 7, 7}, noLength{99};
  for (const std::vector<uint8_t>& words : {cutOff, unknownType, noLength}) {
    player->StartClient("127.0.0.1", port);
    ENetEvent event{};
    // Plays the host: once the client has connected, it sends the words and then waits to be left.
    // The reason that the client gives arrives as the data of the disconnect.
    EXPECT_TRUE(WaitFor(client, [&] {
      if (event.type != ENET_EVENT_TYPE_DISCONNECT && enet_host_service(other, &event, 0) > 0 &&
          event.type == ENET_EVENT_TYPE_CONNECT)
        enet_peer_send(event.peer, 0, enet_packet_create(words.data(), words.size(), ENET_PACKET_FLAG_RELIABLE));
      return event.type == ENET_EVENT_TYPE_DISCONNECT;
    }));
    EXPECT_EQ(ToEndReason(event.data), EndReason::OtherVersion);
    EXPECT_TRUE(WaitFor(client, [] { return !NetworkClient::IsActive(); }));
  }
  enet_host_destroy(other);
  // One ending for each of the three, all with the same reason.
  EXPECT_EQ(told, std::vector(3, EndReason::OtherVersion));
}

// ENet takes a sender's word for where he is. So whoever can't have heard which scene it is has not loaded it, whatever
// he has heard on a line of his own.
TEST_F(EnetConnection, NobodyHasAMatchSentToSomebodyElse) {
  World::Use use(host);
  server->StartServer(port);
  ENetAddress address{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
  // Two lines from one ENet host: on the first he listens, on the second he acts as if he heard
  // nothing.
  ENetHost* stranger = enet_host_create(nullptr, 2, 2, 0, 0);
  ENetPeer* own = enet_host_connect(stranger, &address, 2, wire::kVersion);
  ENetPeer* forged = enet_host_connect(stranger, &address, 2, wire::kVersion);
  std::optional<uint32_t> heard;
  ASSERT_TRUE(WaitFor(host, [&] {
    for (ENetEvent event; enet_host_service(stranger, &event, 0) > 0;) {
      if (event.type != ENET_EVENT_TYPE_RECEIVE) continue;
      // Skips the length, then reads the type and the number of the scene. Both lines may receive
      // it, but it is taken from his own alone. A received packet belongs to the receiver and has
      // to be destroyed.
      Reader reader({event.packet->data, event.packet->dataLength});
      reader.ReadCount();
      if (event.peer == own && reader.Read<uint16_t>() == WireId(wire::kScene)) heard = reader.Read<uint32_t>();
      enet_packet_destroy(event.packet);
    }
    return heard && NetworkServer::Connections().Count() == 2;
  }));
  // Builds by hand what a client sends when it has loaded the scene: type and number, with the
  // length of both in front. The flush sends it at once, as this host is no longer served.
  auto sayReady = [&](ENetPeer* line, uint32_t number) {
    Writer message, packet;
    message.Write(WireId(wire::kReady));
    message.Write(number);
    packet.WritePacked(uint64_t(message.Length()));
    packet.WriteRaw(message.Bytes());
    const std::span<const uint8_t> bytes = packet.Bytes();
    enet_peer_send(line, 0, enet_packet_create(bytes.data(), bytes.size(), ENET_PACKET_FLAG_RELIABLE));
    enet_host_flush(stranger);
  };
  // The forged line tries small numbers and the one heard on the other line. It speaks first, and
  // own is the one that has to become ready.
  for (uint32_t number : {0u, 1u, 2u, 3u, *heard}) sayReady(forged, number);
  sayReady(own, *heard);
  // Returns a count, which WaitFor takes as true once it isn't zero. The exact number is checked
  // afterwards.
  auto ready = [] { return std::ranges::count(NetworkServer::Connections(), true, &Connection::isReady); };
  EXPECT_TRUE(WaitFor(host, ready));
  EXPECT_EQ(ready(), 1);
  enet_host_destroy(stranger);
}

// Each question is one datagram, and nobody waits for the answer.
TEST_F(EnetConnection, WhoOnlyAsksTakesNoPlaceFromPlayers) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  // Each question needs a peer of its own, so the host gets as many as there are questions. It is
  // destroyed right after sending, and no answer is ever read.
  auto ask = [&](int times) {
    ENetAddress address{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
    ENetHost* stranger = enet_host_create(nullptr, size_t(times), 2, 0, 0);
    while (times-- > 0) enet_host_connect(stranger, &address, 2, 0);
    enet_host_flush(stranger);
    enet_host_destroy(stranger);
  };
  World::Use use(client);
  for (int count : {12, 200}) {
    ask(count);
    // Lets the host take in the questions before the player comes.
    World::RunAll({&host}, kStep);
    player->StartClient("127.0.0.1", port);
    // WaitFor would allow more than five seconds, so the two that count are measured here.
    double since = Clock::Real();
    EXPECT_TRUE(WaitFor(client, &NetworkClient::IsConnected));
    EXPECT_LT(Clock::Real() - since, 2) << count;
    player->StopClient();
  }
}

struct Question {  // whether one may come in, as ENet asks it
  explicit Question(uint32_t connection) {
    connect.header.command = ENET_PROTOCOL_COMMAND_CONNECT | int(ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE);
    connect.channelCount = htonl(2);
    // A different number makes each question a new connection; the same number again would be a
    // repetition of the first.
    connect.connectID = connection;
  }
  // The two members are sent as one block of memory, so their order is that of the datagram.
  ENetProtocolHeader header{htons(0x8FFF), 0};
  ENetProtocolConnect connect{};
};

// Asks to come in again and again, and never does.
class Asker {
 public:
  // Takes over the sockets and destroys them at the end. There must be at least one, since the
  // questions are dealt out by a remainder.
  Asker(std::vector<ENetSocket> lines, bool hears) : m_Lines(std::move(lines)), m_Hears(hears) {}
  ~Asker() { std::ranges::for_each(m_Lines, enet_socket_destroy); }

  void Ask(int times) {
    while (times-- > 0) {
      // The lines take turns, and the counter doubles as the number of the question, so no
      // question repeats an earlier one.
      const ENetSocket line = m_Lines[m_Asked++ % m_Lines.size()];
      const Question question(m_Asked);
      send(line, &question, sizeof question, 0);
      // As a game does, to show that it is there.
      uint8_t word[64];
      // Reads until the socket is empty and returns each datagram of 16 bytes unchanged; the rest
      // is ignored. Without m_Hears nothing is read at all.
      for (ssize_t size; m_Hears && (size = recv(line, word, sizeof word, 0)) > 0;)
        if (size == 16) send(line, word, 16, 0);
    }
  }

 private:
  std::vector<ENetSocket> m_Lines;
  const bool m_Hears;
  uint32_t m_Asked = 0;
};

// Behind the friends' own router, where he may also name others' addresses; or with a changed game that hears.
TEST_F(EnetConnection, FriendsComeInWhileSomebodyAsksWithoutEnd) {
  constexpr const char* kRouter = "127.0.0.2";
  // Three of the eight friends share the address from which the first two floods come; the others
  // have one each.
  constexpr std::array kHomes{kRouter,     kRouter,     kRouter,     "127.0.0.3",
                              "127.0.0.4", "127.0.0.5", "127.0.0.6", "127.0.0.7"};
  // A friend gets one frame while the host gets 24, which imitates a long way between them.
  constexpr int kRoundTrip = 24;  // frames of the host, for the friends
  {
    World::Use use(host);
    server->StartServer(port);
  }
  struct Flood {
    // Each flood asks "times" questions in every "pause"-th frame, from sockets spread over the
    // addresses in "from".
    std::vector<const char*> from;
    bool hears;
    int times, pause;  // in frames
  };
  for (const Flood& flood :
       {Flood{{kRouter}, false, 100, 1}, Flood{{kRouter}, true, 1, 2}, Flood{{"127.0.0.8", "127.0.0.9"}, true, 2, 1}}) {
    std::vector<ENetSocket> lines;
    // As many sockets as questions in one go, so each socket asks once per go. With two addresses
    // they alternate.
    for (int i = 0; i < flood.times; ++i) lines.push_back(Open(flood.from[size_t(i) % flood.from.size()]));
    Asker asker(std::move(lines), flood.hears);
    std::array<Guest, kHomes.size()> friends;
    // Runs the host in each frame, and a friend when the remainder by 24 is his index: the friend
    // with index 3 in frames 3, 27, 51 and so on. Friends without a manager haven't come yet and
    // are left out. The condition is asked with the host's world current.
    auto run = [&](int frames, auto isEnough) {
      World::Use use(host);
      for (int i = 0; i < frames && !isEnough(); ++i) {
        if (i % flood.pause == 0) asker.Ask(flood.times);
        std::vector<World*> worlds{&host};
        for (size_t each = 0; each < friends.size(); ++each)
          if (i % kRoundTrip == int(each) && friends[each].manager) worlds.push_back(&friends[each].world);
        World::RunAll(worlds, kStep);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
      }
      return isEnough();
    };
    run(120 / flood.pause, [] { return false; });  // until he has taken all places that he gets
    // The friends start only now, when the flood has had its time. Their sockets are exchanged
    // before their first frame, so that they speak from the addresses of their homes.
    for (size_t i = 0; i < friends.size(); ++i) {
      friends[i].manager = AddManager(friends[i].world);
      World::Use use(friends[i].world);
      friends[i].manager->StartClient("127.0.0.1", port);
      ENetHost& line = LineOf(friends[i].manager);
      enet_socket_destroy(std::exchange(line.socket, Open(kHomes[i])));
      line.peers[0].lastReceiveTime = enet_time_get();  // else it soon takes the system's way
    }
    auto areIn = [&] {
      return std::ranges::count(NetworkServer::Connections(), true, &Connection::isReady) == std::ssize(friends);
    };
    EXPECT_TRUE(run(200, areIn)) << flood.from.front() << (flood.hears ? ", hears" : "");
    // All leave and the host empties its list, so the next flood meets a host without players.
    for (Guest& each : friends) {
      World::Use use(each.world);
      if (NetworkClient::IsActive()) each.manager->StopClient();
    }
    run(200, [] { return NetworkServer::Connections().IsEmpty(); });
  }
}

// A phone that stood still on its way in has lost its place, and takes itself for connected when it wakes.
TEST_F(EnetConnection, WhoComesInTooLateIsToldSoAndKeepsNobodyElseOut) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  auto join = [&](Guest& guest) {
    guest.manager = AddManager(guest.world);
    World::Use use(guest.world);
    guest.manager->StartClient("127.0.0.1", port);
  };
  auto isIn = [](Guest& guest) {
    World::Use use(guest.world);
    return NetworkClient::IsActive() && NetworkClient::Connection()->isReady;
  };
  // Stays empty until the late one hears of an ending, so that no news is told from wrong news.
  std::optional<EndReason> told;
  Guest late, moved, next;
  {
    World::Use use(late.world);
    NetworkManager::OnClientDisconnected->Add([&](Connection* ended) { told = ended->endReason; });
  }
  join(late);
  // One frame sends his question; then his world stands still until the others are done.
  late.world.Frame();
  join(moved);
  for (int i = 0; i < 20; ++i) World::RunAll({&host, &moved.world}, kStep);
  const ENetSocket formerWay = Open();  // his router has had another port for his first question
  // The same connection number makes it a repetition of the question with which the player got in,
  // arriving from another port.
  const Question first(LineOf(moved.manager).peers[0].connectID);
  send(formerWay, &first, sizeof first, 0);
  for (int i = 0; i < 2; ++i) host.Frame();

  // 31 times 100 ms make 3.1 seconds. The host runs on meanwhile, unlike in
  // ComeWhileTheHostStandsStill, while both guests are silent.
  for (int i = 0; i < 31; ++i, host.Frame()) std::this_thread::sleep_for(std::chrono::milliseconds(100));
  join(next);
  next.world.Frame();
  for (int i = 0; i < 3; ++i) host.Frame();
  // Now the late one wakes and answers for a place that he no longer has. He must be told so, and
  // the newcomer must stay in.
  for (int i = 0; i < 20; ++i) World::RunAll({&host, &late.world, &moved.world, &next.world}, kStep);
  EXPECT_EQ(told, EndReason::Full);
  EXPECT_TRUE(isIn(next));
  uint8_t word[64];
  // Reads whatever the host has sent to the former port. Nothing there may be as short as the
  // answer to a question or shorter.
  for (ssize_t size; (size = recv(formerWay, word, sizeof word, 0)) > 0;)
    EXPECT_GT(size, ssize_t(sizeof(ENetProtocolVerifyConnect))) << "a goodbye";
  enet_socket_destroy(formerWay);
}

TEST_F(EnetConnection, WhoAnswersWhileTheHostStandsStillIsIn) {
  ComeWhileTheHostStandsStill();
  World::Use use(client);
  static bool isLosing;
  // Set apart from the declaration, because a static is initialised once and would keep its last
  // value if the test ran again in this process.
  isLosing = true;
  // A callback that returns 1 makes ENet drop the datagram as if it had never come. Here the
  // client hears nothing for 20 frames.
  LineOf(player).intercept = [](ENetHost*, ENetEvent*) { return int(isLosing); };
  for (int i = 0; i < 20; ++i) World::RunAll({&host, &client}, kStep);
  isLosing = false;
  EXPECT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }))
      << "though what he was told then is lost";
}

TEST_F(EnetConnection, AHostWhoStoodStillSoonHearsWhatGotLost) {
  ComeWhileTheHostStandsStill();
  World::Use use(client);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  int heard = 0;
  {
    World::Use there(host);
    NetworkServer::Handle<Note>([&](Connection&, Note&) { ++heard; });
  }
  static bool isLosing;
  isLosing = true;
  // This time the host is deaf, so the note below gets lost and has to be sent again.
  LineOf(server).intercept = [](ENetHost*, ENetEvent*) { return int(isLosing); };
  NetworkClient::Send(Note("here"));
  for (int i = 0; i < 3; ++i) World::RunAll({&host, &client}, kStep);
  isLosing = false;
  // Exactly one: the repetition must arrive, but it must not count as a second note.
  EXPECT_TRUE(WaitFor(host, [&] { return heard == 1; }));
}

// Receipts that waited meanwhile tell nothing of the way.
TEST_F(EnetConnection, WhatGetsLostAfterASideStoodStillIsSoonRepeated) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  player->StartClient("127.0.0.1", port);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  bool isHeard = false;
  // Reacts to the lost note alone; the others sent below to keep the line busy must not end the
  // wait.
  auto hear = [&](Connection&, Note& note) { isHeard |= note.text == "lost"; };
  NetworkClient::Handle<Note>(hear);
  {
    World::Use there(host);
    NetworkServer::Handle<Note>(hear);
  }
  // Measured in real time, not in frames. Worlds that aren't passed stand still meanwhile.
  auto run = [](std::vector<World*> worlds, int ms) {
    for (auto end = Real::now() + std::chrono::milliseconds(ms); Real::now() < end;) {
      World::RunAll(worlds, kStep);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  };
  static bool isLosing;
  for (const bool isHost : {true, false}) {
    // The side under test gets no frames for three seconds while the other goes on sending. The
    // short run of both then lets it work off what has gathered.
    run({isHost ? &client : &host}, 3'000);
    run({&host, &client}, 100);
    // The side that stood still is the one that loses, and the note is sent by the other. So the
    // sender's idea of the round trip decides how soon it repeats.
    LineOf(isHost ? server : player).intercept = [](ENetHost*, ENetEvent*) { return int(isLosing); };
    isLosing = true;
    auto send = [&](const Note& note, Channel channel) {
      World::Use there(isHost ? client : host);
      isHost ? NetworkClient::Send(note, channel) : NetworkServer::Connections().First()->Send(note, channel);
    };
    send(Note("lost"), Reliable);
    run({&host, &client}, 50);
    isLosing = isHeard = false;
    const auto since = Real::now();
    EXPECT_TRUE(WaitFor(client, [&] {
      NetworkClient::Send(Note("still here"), Unreliable);  // after a silence all is repeated at once
      return isHeard;
    }));
    // Tighter than WaitFor, which would be content with five seconds.
    EXPECT_LT(Real::now() - since, std::chrono::seconds(3)) << (isHost ? "the host" : "the player");
  }
}

TEST_F(EnetConnection, ASlowWayStaysSlowAfterASilence) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  player->StartClient("127.0.0.1", port);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  for (int i = 0; i < 10; ++i) World::RunAll({&host, &client}, kStep);
  std::this_thread::sleep_for(std::chrono::milliseconds(600));
  // A client has a single peer, the host.
  ENetPeer& toHost = LineOf(player).peers[0];
  // Pretends a slow way. ENet moves its average by an eighth of the difference: one receipt of
  // nearly 0 ms leaves about 1750, which passes, while taking over the new value outright would
  // not.
  toHost.roundTripTime = 2'000;
  const enet_uint32 last = toHost.lastReceiveTime;
  EXPECT_TRUE(WaitFor(client, [&] { return toHost.lastReceiveTime != last; }));
  EXPECT_GT(toHost.roundTripTime, 1'500u);
}

// What was on its way then seems to be hours old.
TEST_F(EnetConnection, OutlastsAnotherTimeOnTheDevice) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  {
    World::Use use(client);
    player->StartClient("127.0.0.1", port);
  }
  auto isIn = [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; };
  ASSERT_TRUE(WaitFor(client, isIn));
  for (int hours : {1, -2}) {
    int heard = 0;
    {
      World::Use use(host);
      // Set anew for each jump, as the handler refers to the counter of this round.
      NetworkServer::Handle<Note>([&](Connection&, Note&) { ++heard; });
    }
    {
      World::Use use(client);
      NetworkClient::Send(Note("still here"));
    }
    // Sends the note before the clock jumps, so that it is on its way during the change.
    client.Frame();
    // The clock is shared by both worlds of the process. Going back works through unsigned
    // wrap-around: -7200000 becomes a huge number, and the sum wraps to the earlier time.
    enet_time_set(enet_time_get() + enet_uint32(hours * 3'600'000));
    EXPECT_TRUE(WaitFor(host, [&] { return heard == 1; }));
    for (int i = 0; i < 10; ++i) World::RunAll({&host, &client}, kStep);
    EXPECT_TRUE(WaitFor(client, isIn)) << hours;
  }
}

// Also while one of them is sent away.
TEST_F(EnetConnection, SeveralClientsHearAllInOrder) {
  constexpr const char* kCount = "Test.Count";
  constexpr int kGuests = 3, kCounts = 200;
  std::array<Guest, kGuests> guests;
  std::vector<World*> worlds{&host};
  World::Use use(host);
  server->StartServer(port);
  for (Guest& guest : guests) {
    worlds.push_back(&guest.world);
    guest.manager = AddManager(guest.world);
    World::Use use(guest.world);
    // Each number must be one more than the last, so a gap, a repetition or a wrong order fails at
    // once.
    NetworkClient::HandleRaw(kCount, [&](Connection&, Reader& reader) {
      EXPECT_EQ(reader.Read<int>(), guest.heard + 1);
      ++guest.heard;
    });
    guest.manager->StartClient("127.0.0.1", port);
  }
  // Unlike WaitFor, it runs all the guests and not just the fixture's client.
  auto runUntil = [&](auto isSo) {
    for (int i = 0; i < 500 && !isSo(); ++i) {
      World::RunAll(worlds, kStep);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(isSo());
  };
  runUntil([] { return std::ranges::count(NetworkServer::Connections(), true, &Connection::isReady) == kGuests; });
  for (int i = 1; i <= kCounts; ++i) {
    // Happens before number 100 is sent, so the guest who is sent away should have exactly 99.
    if (i == kCounts / 2) NetworkServer::Connections().Last()->Disconnect(EndReason::Ended);
    for (Connection* client : NetworkServer::Connections()) {
      // Each connection gets a message of its own, because TakeRent hands over the bytes of the
      // writer.
      Writer& writer = BeginMessage(WireId(kCount));
      writer.Write(i);
      client->SendBytes(writer.TakeRent(), true);
    }
    World::RunAll(worlds, kStep);
  }
  // Two guests must reach 200; the third stays where he was cut off.
  runUntil([&] { return std::ranges::count(guests, kCounts, &Guest::heard) == kGuests - 1; });
  EXPECT_EQ(std::ranges::count(guests, kCounts / 2 - 1, &Guest::heard), 1) << "what was sent before still arrives";
}

// With cable and Wi-Fi in one network, the system would answer all of them from the same one.
TEST_F(EnetConnection, EachGuestIsAnsweredFromTheAddressThatHeCalled) {
  WorldSettings settings = TestWorld::Settings();
  // With this argument the host listens on all addresses, as OnlyAHostForOthersIsOpenToTheNetwork
  // shows. Otherwise nobody could call it at a second one.
  settings.arguments = {"-port"};
  World shared(settings);
  Ref<NetworkManager> manager = AddManager(shared);
  {
    World::Use use(shared);
    manager->StartServer(port);
  }
  World others{TestWorld::Settings()};
  Ref<NetworkManager> other = AddManager(others);
  // Has a loop of its own, since WaitFor runs the fixture's host and not the shared one.
  auto connect = [&](World& world, NetworkManager& guest, const Text& address) {
    World::Use use(world);
    guest.StartClient(address, port);
    for (int i = 0; i < 200 && !NetworkClient::IsConnected(); ++i) {
      World::RunAll({&shared, &world}, kStep);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return NetworkClient::IsConnected();
  };
  EXPECT_TRUE(connect(client, *player, "127.0.0.1"));
  EXPECT_TRUE(connect(others, *other, "127.0.0.2"));
}

// Nor does what ENet can't read keep it from reading on.
TEST_F(EnetConnection, EmptyAndOversizedDatagramsHoldNobodyUp) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  player->StartClient("127.0.0.1", port);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  int heard = 0;
  {
    World::Use use(host);
    NetworkServer::Handle<Note>([&](Connection&, Note&) { ++heard; });
  }
  const std::vector<uint8_t> garbage(5'000);
  ENetAddress address{ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
  const ENetSocket stranger = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
  enet_socket_connect(stranger, &address);
  for (int i = 0; i < 20; ++i)
    for (size_t size : {size_t(0), garbage.size()}) send(stranger, garbage.data(), size, 0);
  enet_socket_destroy(stranger);
  NetworkClient::Send(Note("here"));
  client.Frame();
  // Three frames have to be enough to get past all forty. A host that stopped reading at each of
  // them would not reach the note.
  for (int i = 0; i < 3; ++i) host.Frame();
  EXPECT_EQ(heard, 1);
}

// Such as those of a VPN, which lose whatever is larger.
TEST_F(EnetConnection, MessagesOfAnyLengthPassNarrowTunnels) {
  auto narrow = [](const Ref<NetworkManager>& manager) {
    // Adds 20 bytes for the IPv4 header and 8 for that of UDP. The largest datagram that passes
    // has 1252 bytes; a larger one is dropped.
    LineOf(manager).intercept = [](ENetHost* line, ENetEvent*) {
      constexpr size_t kHeaders = 28;
      return int(line->receivedDataLength + kHeaders > 1280);
    };
  };
  const Text longest = std::string(30'000, 'x');
  {
    World::Use use(host);
    server->StartServer(port);
    narrow(server);
    // Sends the note back, so that the long text has to pass in both directions.
    NetworkServer::Handle<Note>([](Connection& from, Note& note) { from.Send(note); });
  }
  World::Use use(client);
  Text heard;
  NetworkClient::Handle<Note>([&](Connection&, Note& note) { heard = note.text; });
  player->StartClient("127.0.0.1", port);
  // Comes after StartClient, because before it the client has no ENet host to hang the callback
  // on.
  narrow(player);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  NetworkClient::Send(Note(longest));
  EXPECT_TRUE(WaitFor(client, [&] { return heard == longest; }));
}

// All that is reliable waits behind it, such as the score.
TEST_F(EnetConnection, WhatIsLostSeveralTimesIsRepeatedAsSoonEachTime) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  bool isHeard = false;
  NetworkClient::Handle<Note>([&](Connection&, Note&) { isHeard = true; });
  player->StartClient("127.0.0.1", port);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
  static int toLose;
  toLose = 3;
  // Short datagrams pass without being counted, so the three losses all hit the long note.
  LineOf(player).intercept = [](ENetHost* line, ENetEvent*) {
    return int(line->receivedDataLength > 500 && toLose-- > 0);
  };
  {
    World::Use use(host);
    NetworkServer::Connections().First()->Send(Note(std::string(500, 'x')));
  }
  constexpr enet_uint32 kRoundTrip = 200;
  // The peer id that the client uses for sending is the index of its peer at the host.
  ENetPeer& toPlayer = LineOf(server).peers[LineOf(player).peers[0].outgoingPeerID];
  const auto start = Real::now();
  EXPECT_TRUE(WaitFor(client, [&] {
    // Set in each round, since the receipts on this machine would soon bring the value down to
    // almost nothing.
    toPlayer.roundTripTime = kRoundTrip;
    toPlayer.roundTripTimeVariance = 0;
    NetworkClient::Send(Note("still here"), Unreliable);  // after a silence all is repeated at once
    return isHeard;
  }));
  // Three repetitions at an even pace take about 3 * 200 = 600 ms. If the wait doubled each time,
  // it would be 1 + 2 + 4 = 7 round trips, or 1400 ms, and miss the limit of 1000.
  EXPECT_LT(Real::now() - start, std::chrono::milliseconds(5 * kRoundTrip)) << "instead of 7";
}

// His VPN comes out elsewhere. Nobody else can have his messages sent to an address where he doesn't ask for them.
TEST_F(EnetConnection, GoesOnWhenThePlayersAddressChanges) {
  {
    World::Use use(host);
    server->StartServer(port);
    NetworkServer::Handle<Note>([](Connection& from, Note& note) { from.Send(note); });
  }
  World::Use use(client);
  Text heard;
  NetworkClient::Handle<Note>([&](Connection&, Note& note) { heard = note.text; });
  player->StartClient("127.0.0.1", port);
  ASSERT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));

  ENetHost& line = LineOf(player);
  const ENetPeer& toHost = line.peers[0];
  const ENetPeer& toPlayer = LineOf(server).peers[toHost.outgoingPeerID];
  const uint16_t before = toPlayer.address.port;
  const ENetSocket stranger = Open();
  // Sixteen bytes with the player's own peer and connection numbers, so that the address is all
  // that gives the stranger away.
  std::array<uint16_t, 8> word{htons(0xFFE), toHost.outgoingPeerID};
  std::memcpy(&word[2], &toHost.connectID, sizeof toHost.connectID);
  for (int i = 0; i < 3; ++i) {
    send(stranger, word.data(), sizeof word, 0);
    World::RunAll({&host, &client}, kStep);
  }
  // Knowing the numbers must not be enough to move the connection to the stranger's address.
  EXPECT_EQ(toPlayer.address.port, before);
  // Writes the answer over the word, so after the loop below the word holds the last thing the
  // host sent. When nothing is left, recv fails and leaves it as it was.
  auto isAnswered = [&] { return recv(stranger, word.data(), sizeof word, 0) == ssize_t(sizeof word); };
  EXPECT_TRUE(isAnswered());
  while (isAnswered()) {}
  word[4] ^= 1;  // as another host would answer, for whom the stranger could pretend to be
  send(stranger, word.data(), sizeof word, 0);
  host.Frame();
  EXPECT_FALSE(isAnswered()) << "two hosts talk to each other";
  enet_socket_destroy(stranger);

  // The player himself now speaks from a new port. The old socket is destroyed here, and the new
  // one belongs to his ENet host from now on.
  enet_socket_destroy(std::exchange(line.socket, Open()));
  NetworkClient::Send(Note("from elsewhere"));
  // The host sends the note back, so hearing it proves that both directions follow the new
  // address.
  EXPECT_TRUE(WaitFor(client, [&] { return heard == "from elsewhere"; }));
  EXPECT_NE(toPlayer.address.port, before);
}

// The host has answered him, and waits at the former address for his receipt.
TEST_F(EnetConnection, GetsInWhenThePlayersAddressChangesOnTheWay) {
  {
    World::Use use(host);
    server->StartServer(port);
  }
  World::Use use(client);
  player->StartClient("127.0.0.1", port);
  // One frame each: the question goes out and the host answers it.
  client.Frame();
  host.Frame();
  auto loseAll = [](ENetHost*, ENetEvent*) { return 1; };
  // Keeps the callback that the host already had, which has to be put back after the losses.
  const ENetInterceptCallback usual = std::exchange(LineOf(server).intercept, loseAll);
  ASSERT_TRUE(WaitFor(client, &NetworkClient::IsConnected));
  // Run while everything is still being lost, so that the receipts from the old address are used
  // up and can't help the player in later.
  host.Frame();
  LineOf(server).intercept = usual;

  enet_socket_destroy(std::exchange(LineOf(player).socket, Open()));
  EXPECT_TRUE(WaitFor(client, [] { return NetworkClient::IsActive() && NetworkClient::Connection()->isReady; }));
}

TEST(Enet, OnlyAHostForOthersIsOpenToTheNetwork) {
  for (std::string argument : {"-mode", "-port", "-batchmode"}) {
    WorldSettings settings = TestWorld::Settings();
    settings.arguments = {argument};
    World world(settings);
    auto* transport = NewObject("Network")->AddComponent<EnetTransport>();
    // Port 0 lets the system choose one.
    ASSERT_TRUE(transport->Listen(0, 1));
    ENetAddress bound{};
    enet_socket_get_address(transport->Host()->socket, &bound);
    EXPECT_EQ(ntohl(bound.host), argument == "-mode" ? INADDR_LOOPBACK : INADDR_ANY) << argument;
  }
}

TEST(Enet, ProcessesAgreeSoonAfterAnOutage) {
  // Must be mapped before the fork, so that parent and children see the same counters. Ordinary
  // memory would be copied for each of them.
  void* shared = mmap(nullptr, sizeof(Frames), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  Frames& frames = *new (shared) Frames{};
  auto port = uint16_t(20'000 + getpid() % 12'000);  // below those that the system hands out
  std::vector<pid_t> children;
  for (int i = 0; i < 3; ++i) {
    pid_t child = fork();
    // The child leaves through _exit, so it neither goes on with the tests nor runs the cleanup of
    // its parent. The first is the host, the other two are clients.
    if (child == 0) _exit(i == 0 ? Host({frames, i}, port) : Client({frames, i}, port));
    children.push_back(child);
  }
  for (int left = 3; left > 0; --left) {
    int status = -1;
    // Children end in any order, so the process id is looked up to find the counter. If wait
    // fails, its -1 isn't in the list and the ASSERT ends the test.
    auto ended = std::ranges::find(children, wait(&status));
    ASSERT_NE(ended, children.end());
    // Done before the status is judged, so that the others also go on when a process has crashed.
    frames[size_t(ended - children.begin())] = INT_MAX;  // nobody waits for it any more
    EXPECT_TRUE(WIFEXITED(status));
    EXPECT_EQ(WEXITSTATUS(status), 0);
  }
}

}  // namespace
}  // namespace net
