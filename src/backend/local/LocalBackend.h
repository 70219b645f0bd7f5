#pragma once

#include <deque>
#include <unordered_set>
#include <variant>

#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/local/Areas.h"
#include "backend/local/LocalUsers.h"
#include "backend/local/PingEcho.h"
#include "backend/local/Rules.h"

namespace game::tessel {

struct Ticket;

template <class TRequest>
using Answer = std::variant<typename TRequest::Reply, ErrorResponse>;

// A small backend: for a player alone, for several on one network, and for tests. It works with each frame of the
// world.
//   Answer<UnlockHeroRequest> Unlock(LocalBackend& backend, LocalUser& user, const UnlockHeroRequest& request) { ... }
//   backend.On(&Unlock);
class LocalBackend : public Tracked {
 public:
  explicit LocalBackend(uint16_t port = 0);  // 0: one that is free

  // How it misbehaves. 3 means each third request, 0 none.
  struct {
    double delay = 0;  // seconds before it looks at a message
    int refused = 0;   // with an error, and nothing happens
    int lost = 0;      // it is done, but the connection ends before the answer
    int pushes = 1;    // how often each message comes that nobody asked for
  } trouble;

  TcpTransportServer server;
  LocalUsers users{"backend/users"};
  Rules rules;
  List<Shared<Ticket>> tickets;

  bool Active() const { return server.Active(); }
  Text Endpoint() const { return Format("127.0.0.1:{0}", server.Port()); }
  void Update();

  // What it answers. The player is saved when it succeeds; an error changes nothing.
  template <class TRequest>
  void On(Answer<TRequest> (*answer)(LocalBackend&, LocalUser&, const TRequest&)) {
    OnAnybody<TRequest>([=, this](int connection, const TRequest& request) -> Answer<TRequest> {
      LocalUser* user = UserOf(connection);
      if (!user) return ToResponse(ErrorCode::Unauthorized, "Nobody is logged in.");
      return Change<TRequest>(*user, [&] { return answer(*this, *user, request); });
    });
  }
  template <class TRequest>  // also without a log-in
  void OnAnybody(std::function<Answer<TRequest>(int connection, const TRequest& request)> answer) {
    m_Answered.insert(&ClassOf<TRequest>());
    Listen<TRequest>([=, this](int connection, const TRequest& request) {
      ++m_Requests;
      Answer<TRequest> reply = IsHit(trouble.refused) ? ToResponse(ErrorCode::Locked, "Refused, as it was told.")
                                                      : answer(connection, request);
      if (IsHit(trouble.lost)) return void(server.TransportDisconnect(connection));
      std::visit([&](const auto& response) { server.Queries->Respond(connection, response, request); }, reply);
    });
  }
  template <class TMessage>
  void Listen(std::function<void(int connection, const TMessage& message)> listener) {
    server.Messages.AddListener<TMessage>(this, [=, this](int connection, const TMessage& message) {
      Later(connection, [=] { listener(connection, message); });
    });
  }
  template <class TRequest>
  bool IsAnswered() const {
    return m_Answered.contains(&ClassOf<TRequest>());
  }
  template <class TRequest>
  Answer<TRequest> Change(LocalUser& user, const std::function<Answer<TRequest>()>& change) {
    Answer<TRequest> reply;
    bool isDone = Guard(ClassName<TRequest>(), [&] {
      LetTimePass(rules, user);
      reply = change();
      if (reply.index() == 0) users.Save(user);
    });
    if (isDone && reply.index() == 0) return reply;
    users.TakeBack(user);
    return isDone ? reply : ToResponse(ErrorCode::Unknown, "The backend failed.");
  }

  // Who is there. A player may be logged in more than once.
  void LogIn(int connection, const Text& userId);
  void LogOut(int connection);
  LocalUser* UserOf(int connection);
  bool IsLoggedIn(const Text& userId) const;

  template <class TMessage>
  void Push(const Text& userId, const TMessage& message) {
    for (auto& [connection, id] : m_Sessions)
      for (int i = 0; id == userId && i < trouble.pushes; ++i)
        Later(connection, [=, this, to = connection] { server.Send(to, message); });
  }

 private:
  struct Work {
    double due;
    int connection;
    std::function<void()> run;
  };

  void Later(int connection, std::function<void()> work) {
    m_Work.push_back({Time::time() + trouble.delay, connection, std::move(work)});
  }
  bool IsHit(int each) const { return each > 0 && m_Requests % each == 0; }

  std::deque<Work> m_Work;
  std::map<int, Text> m_Sessions;  // user ids by connection
  std::unordered_set<const ClassInfo*> m_Answered;
  int m_Requests = 0;
  PingEcho m_Echo;
};

}  // namespace game::tessel
