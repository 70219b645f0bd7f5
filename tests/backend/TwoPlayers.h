/*
 * Adds a second client to the test backend and lets a test speak to users instead of connections.
 * The log-ins fill one map from connection to user id; SendTo searches it for the receiver,
 * AnswerUser looks up who asks.
 */
#pragma once

#include "TestBackend.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

// "ann" plays with the backend's `client`, "bob" with another. Both are logged in, and in no group.
class TwoPlayers : public TestBackend {
 public:
  TwoPlayers();

  TesselClient bob{std::make_unique<TcpTransportClient>(1'048'000)};
  TesselClient& ann = client;

  void Update() override {
    TestBackend::Update();
    bob.Update();
  }
  // Waits for the length alone, then compares and empties `told`, so that the next call sees what
  // came later.
  void ExpectTold(std::string& told, std::string_view all) {
    Until([&] { return told.size() >= all.size(); });
    EXPECT_EQ(std::exchange(told, ""), all);
  }

  // The backend's side.
  template <class T>
  void SendTo(const Text& user, const T& message) {
    for (const auto& [connection, id] : m_Users)
      if (id == user) server.Send(connection, message);
  }
  template <class TRequest>
  void AnswerUser(std::function<typename TRequest::Reply(const Text& user, const TRequest& request)> answer) {
    server.Messages.AddListener<TRequest>([this, answer](int connection, const TRequest& request) {
      // The exchange clears the code: failWith = 5 fails one request, and the next is answered
      // again.
      if (int code = std::exchange(failWith, 0))
        server.Queries->Respond(connection, ErrorResponse{.code = code}, request);
      else
        server.Queries->Respond(connection, answer(m_Users[connection], request), request);
    });
  }
  int failWith = 0;  // once

 private:
  void LogIn(TesselClient& player, const char* id);

  std::map<int, Text> m_Users;  // by connection
};

}  // namespace game::tessel
