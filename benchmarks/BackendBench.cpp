#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "Bench.h"
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/store/Packed.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"
#include "engine/world/World.h"

using namespace game;
using namespace game::tessel;

namespace {

// A steady stream: how long a busy machine takes to wake a thread doesn't count.
constexpr int kRequests = 10'000, kAtOnce = 1'000;

struct Backend {
  Backend() {
    server.KeepAlive->MaxMessageCountPerPeriod = client.Client->KeepAlive->MaxMessageCountPerPeriod = INT32_MAX;
    server.Messages.AddListener<UnshortenStringRequest>([this](int connection, const UnshortenStringRequest& request) {
      server.Queries->Respond(connection, UnshortenStringResponse{.longString = request.shortString}, request);
    });
    server.Start(0);
    client.Start("127.0.0.1", server.Port());
    while (!client.Client->Connected() || server.Connections.empty()) Update();
  }
  void Update() {
    client.Update();
    server.Update();
  }
  void AskAll() {
    int asked = 0, answered = 0;
    while (answered < kRequests) {
      for (; asked < std::min(answered + kAtOnce, kRequests); ++asked)
        client.Request(UnshortenStringRequest{.shortString = "ABC123"}, [&](const auto&) { ++answered; }, {});
      Update();
    }
  }

  TcpTransportServer server;
  TesselClient client{std::make_unique<TcpTransportClient>(1'048'000)};
};

// The same bytes there and back, without anything around them.
class PlainEcho {
 public:
  explicit PlainEcho(size_t size) : m_Frame(size) {
    int listening = ::socket(AF_INET, SOCK_STREAM, 0), on = 1;
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof(address);
    ::bind(listening, reinterpret_cast<sockaddr*>(&address), length);
    ::listen(listening, 1);
    ::getsockname(listening, reinterpret_cast<sockaddr*>(&address), &length);
    ::connect(m_Near, reinterpret_cast<sockaddr*>(&address), length);
    m_Far = ::accept(listening, nullptr, nullptr);
    ::close(listening);
    for (int socket : {m_Near, m_Far}) ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    m_Thread = std::thread([this] {
      std::vector<uint8_t> frame(m_Frame.size());
      while (Receive(m_Far, frame)) ::send(m_Far, frame.data(), frame.size(), MSG_NOSIGNAL);
    });
  }
  ~PlainEcho() {
    ::close(m_Near);
    m_Thread.join();
    ::close(m_Far);
  }
  void SendAll() {
    for (int i = 0; i < kRequests + kAtOnce; ++i) {
      if (i < kRequests) ::send(m_Near, m_Frame.data(), m_Frame.size(), MSG_NOSIGNAL);
      if (i >= kAtOnce) Receive(m_Near, m_Frame);
    }
  }

 private:
  static bool Receive(int socket, std::vector<uint8_t>& frame) {
    return ::recv(socket, frame.data(), frame.size(), MSG_WAITALL) == ssize_t(frame.size());
  }

  int m_Near = ::socket(AF_INET, SOCK_STREAM, 0), m_Far;
  std::vector<uint8_t> m_Frame;
  std::thread m_Thread;
};

// The built-in backend with one player, without the line to him.
class Served {
 public:
  Served() {
    backend.Transact("a player", [&] {
      userId = backend.users.Create().Id();
      return true;
    });
    backend.sessions.Begin(kConnection, userId);
    Ask(ChooseInitialHeroRequest{.heroId = "h_panda"});
  }
  void Ask(auto request) {
    Bytes entry = backend.Respond(kConnection, AnyMessage(std::move(request)));
    if ((entry[0] | entry[1] << 8) == TypeIdProvider::GetId<ErrorResponse>()) throw InvalidOperation("It was refused.");
  }

  // The player stands in the middle.
  void FillBoard(const Text& name, int count) {
    auto description = Packed(Map<Text, Bytes>{{"name", {'A', 'n', 'n'}}});
    backend.Transact("a board", [&] {
      for (int i = 0; i < count; ++i) {
        Text id = i == count / 2 ? userId : ToText(i);
        backend.store.Run("INSERT INTO scores VALUES (?, 0, ?, ?)", {"global/" + name, id, i});
        backend.store.Run("INSERT OR IGNORE INTO descriptions VALUES (?, ?)", {id, description});
      }
      return true;
    });
  }
  void ReadPage(const Text& name, int fromRank) {
    Ask(GetLeaderboardRequest{.type = "global",
                              .name = name,
                              .fromRank = fromRank,
                              .toRank = fromRank + 49,
                              .searchIds = {userId},
                              .descriptionFields = {"name"}});
  }

  static constexpr int kConnection = 1;
  LocalBackend backend;  // a shared one believes in no more than a match a minute
  Text userId;
};

void CompareStore() {
  Served served;
  served.FillBoard("main", 100'000);
  served.FillBoard("h_panda", 1'000);
  served.ReadPage("main", 0);  // the first reader of a board waits for all of it
  bench::Ratio(
      "a page of a board of 100,000, to one of 1,000", 3, [&] { served.ReadPage("main", 70'000); },
      [&] { served.ReadPage("h_panda", 700); });

  Database& store = served.backend.store;
  store.Run("INSERT INTO users VALUES ('bare', zeroblob(8))");
  int updates = 0;
  bench::Ratio(
      "a granted reward, to a bare committed update", 5,
      [&] { served.Ask(GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 1, .rewardCoins = 20}); },
      [&] { store.Run("UPDATE users SET record = ? WHERE id = 'bare'", {++updates}); });
}

}  // namespace

BENCH(backend) {
  World world;
  Backend backend;
  constexpr int kFrameHead = 4;
  PlainEcho echo(kFrameHead +
                 MessageBatch().Write(UnshortenStringResponse{.longString = "ABC123"}).ToArraySegment().size());
  bench::Ratio(
      "requests with their answers, to a bare echo", 2, [&] { backend.AskAll(); }, [&] { echo.SendAll(); });
  CompareStore();
}
