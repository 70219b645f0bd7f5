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
#include "backend/protocol/Accounts.h"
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

}  // namespace

BENCH(backend) {
  World world;
  Backend backend;
  constexpr int kFrameHead = 4;
  PlainEcho echo(kFrameHead +
                 MessageBatch().Write(UnshortenStringResponse{.longString = "ABC123"}).ToArraySegment().size());
  bench::Ratio(
      "requests with their answers, to a bare echo", 2, [&] { backend.AskAll(); }, [&] { echo.SendAll(); });
}
