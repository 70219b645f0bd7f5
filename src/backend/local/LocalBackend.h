#pragma once

#include <deque>
#include <unordered_set>

#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/local/Areas.h"
#include "backend/local/LocalUsers.h"
#include "backend/local/PingEcho.h"
#include "backend/local/Rules.h"

namespace game::tessel {

struct Ticket;

// The reply to a request, or an error.
struct AnyAnswer : AnyMessage {
  using AnyMessage::AnyMessage;

  bool IsError() const { return &Class() == &ClassOf<ErrorResponse>(); }
  const ErrorResponse& Error() const { return As<ErrorResponse>(); }
};

template <class TReply>
struct ReplyOrError : AnyAnswer {
  ReplyOrError(TReply reply) : AnyAnswer(std::move(reply)) {}
  ReplyOrError(ErrorResponse error) : AnyAnswer(std::move(error)) {}
  explicit ReplyOrError(AnyAnswer answer) : AnyAnswer(std::move(answer)) {}
};

template <class TRequest>
using Answer = ReplyOrError<typename TRequest::Reply>;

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
    OnUser(ClassOf<TRequest>(), [=, this](LocalUser& user, const AnyMessage& request) -> AnyAnswer {
      return answer(*this, user, request.As<TRequest>());
    });
  }
  template <class TRequest, class Function>  // also without a log-in: answer(connection, request)
  void OnAnybody(Function answer) {
    OnAnybody(ClassOf<TRequest>(), [=](int connection, const AnyMessage& request) -> AnyAnswer {
      return Answer<TRequest>(answer(connection, std::as_const(request.As<TRequest>())));
    });
  }
  template <class TMessage, class Function>  // listener(connection, message)
  void Listen(Function listener) {
    Listen(ClassOf<TMessage>(), [=](int connection, const AnyMessage& message) {
      listener(connection, std::as_const(message.As<TMessage>()));
    });
  }
  template <class TRequest>
  Answer<TRequest> Change(LocalUser& user, FunctionRef<Answer<TRequest>()> change) {
    return Answer<TRequest>(Change(ClassOf<TRequest>(), user, change));
  }

  // For classes that only the run knows.
  void OnAnybody(const ClassInfo& type, std::function<AnyAnswer(int connection, const AnyMessage& request)> answer);
  bool IsAnswered(const ClassInfo& request) const { return m_Answered.contains(&request); }

  // Who is there. A player may be logged in more than once.
  void LogIn(int connection, const Text& userId);
  void LogOut(int connection);
  LocalUser* UserOf(int connection);
  bool IsLoggedIn(const Text& userId) const;

  template <class TMessage>
  void Push(const Text& userId, const TMessage& message) {
    PushAny(userId, AnyMessage(message));
  }

 private:
  struct Work {
    double due;
    int connection;
    std::function<void()> run;
  };

  void OnUser(const ClassInfo& type, std::function<AnyAnswer(LocalUser& user, const AnyMessage& request)> answer);
  void Listen(const ClassInfo& type, std::function<void(int connection, const AnyMessage& message)> listener);
  AnyAnswer Change(const ClassInfo& request, LocalUser& user, FunctionRef<AnyAnswer()> change);
  void PushAny(const Text& userId, const AnyMessage& message);
  void Later(int connection, std::function<void()> work);
  bool IsHit(int each) const { return each > 0 && m_Requests % each == 0; }

  std::deque<Work> m_Work;
  std::map<int, Text> m_Sessions;  // user ids by connection
  std::unordered_set<const ClassInfo*> m_Answered;
  int m_Requests = 0;
  PingEcho m_Echo;
};

}  // namespace game::tessel
