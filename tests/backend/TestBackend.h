#pragma once

#include <chrono>
#include <thread>

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "support/TestWorld.h"

namespace game::tessel {

// The game's client and a backend whose answers the test gives. They meet over a real socket, but their clock is the
// world's, which only the test turns.
//   Answer<CancelTicketRequest>([](const auto& request) { return CancelTicketResponse{.ticketId = request.ticketId}; });
class TestBackend : public TestWorld {
 public:
  TestBackend() { server.Start(0); }

  TcpTransportServer server;
  TesselClient client{std::make_unique<TcpTransportClient>(1'048'000)};

  void Update() {
    client.Update();
    server.Update();
  }
  // Lets what was sent arrive, without any time passing.
  bool Until(const std::function<bool()>& test) {
    using Real = std::chrono::steady_clock;
    for (auto end = Real::now() + std::chrono::seconds(20); !test(); Update()) {
      if (Real::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
  }
  void Connect() {
    client.Start("127.0.0.1", server.Port());
    ASSERT_TRUE(Until([this] { return client.Client->Connected() && !server.Connections.empty(); }));
  }
  int ClientId() const { return server.Connections.begin()->first; }

  template <class TRequest>
  void Answer(std::function<typename TRequest::Reply(const TRequest& request)> answer) {
    server.Messages.AddListener<TRequest>([this, answer](int connection, const TRequest& request) {
      server.Queries->Respond(connection, answer(request), request);
    });
  }
};

}  // namespace game::tessel
