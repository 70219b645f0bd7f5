#pragma once

#include <thread>

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "support/TestWorld.h"

namespace game::tessel {

// The game's client and a backend whose answers the test gives. They meet over a real socket, but their clock is the
// world's, which only the test turns.
//   Answer<CancelTicketRequest>([](const auto& request) { return CancelTicketResponse{.ticketId = request.ticketId};
//   });
class TestBackend : public TestWorld {
 public:
  TestBackend();

  TcpTransportServer server;
  TesselClient client{std::make_unique<TcpTransportClient>(1'048'000)};

  void Connect();
  int ClientId() const { return server.Connections.begin()->first; }

  virtual void Update() {
    client.Update();
    server.Update();
  }
  bool Until(const std::function<bool()>& test);  // no time passes
  void Settle();                                  // all that was sent has arrived, and was answered
  void Pass(double seconds);                      // settles, too

  template <class TRequest>
  void Answer(std::function<typename TRequest::Reply(const TRequest& request)> answer) {
    server.Messages.AddListener<TRequest>([this, answer](int connection, const TRequest& request) {
      server.Queries->Respond(connection, answer(request), request);
    });
  }
};

}  // namespace game::tessel
