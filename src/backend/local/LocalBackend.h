#pragma once

#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/local/Answer.h"
#include "backend/local/Areas.h"
#include "backend/local/Limits.h"
#include "backend/local/Rules.h"
#include "backend/local/accounts/BanList.h"
#include "backend/local/accounts/DeviceCheck.h"
#include "backend/local/accounts/GameVersions.h"
#include "backend/local/sessions/Doorman.h"
#include "backend/local/sessions/LocalSessions.h"
#include "backend/local/sessions/Turns.h"
#include "backend/local/store/Database.h"
#include "backend/local/store/LocalUsers.h"
#include "backend/local/store/Receipts.h"
#include "backend/local/store/SpareRoom.h"
#include "engine/base/DeviceFault.h"

namespace game::tessel {

class LocalGroups;
class LocalMatches;
class LocalTickets;
class Rankings;
class VoiceGuests;

struct LocalBackendSettings {
  bool isShared = false;                       // else it is one player's own, and only his device reaches it
  uint16_t port = 0;                           // 0: one that is free
  CountryCode country = CountryCode::Unknown;  // of new players
  Text address = "127.0.0.1";                  // of this machine, in all endpoints that players are given
};

// A small backend: for a player alone, for several on one network, and for tests. It works with each frame of the
// world. Each request is one transaction: nobody hears of it before it is stored, and an error changes nothing.
//   Answer<UnlockHeroRequest> Unlock(LocalBackend& backend, LocalUser& user, const UnlockHeroRequest& request) { ... }
//   backend.On(&Unlock);
class LocalBackend : public Tracked {
 public:
  explicit LocalBackend(LocalBackendSettings settings = {});  // throws FileFault when it can't have its store
  ~LocalBackend() override;

  // How it misbehaves. 3 means each third request, 0 none.
  struct {
    double delay = 0;  // seconds before it looks at a message
    int refused = 0;   // with an error, and nothing happens
    int lost = 0;      // it is done, but the connection ends before the answer
    int pushes = 1;    // how often each message comes that nobody asked for
  } trouble;

  Event<> OnUpdate;  // for what goes by time; outside of any transaction

  const LocalBackendSettings settings;
  Rules rules;
  TcpTransportServer server{{.send = limits::kAnswerFrame,
                             .receive = limits::kRequestFrame,
                             .unhandled = 2 * limits::kRequestFrame,
                             .unsent = 4 * limits::kAnswerFrame}};
  Doorman doorman{server};
  LocalSessions sessions;

  static constexpr const char* kStore = "backend/store.sqlite";
  Database store{kStore};
  LocalUsers users{store};
  Receipts receipts{store};
  SpareRoom spareRoom;
  DeviceCheck devices{*this};
  GameVersions versions;
  BanList bans{*this};
  Owned<Rankings> rankings;

  Owned<LocalGroups> groups;
  // These live in memory, where nothing is taken back: whoever changes them has made all his checks.
  Owned<LocalTickets> tickets;
  Owned<LocalMatches> matches;

  Owned<VoiceGuests> voices;

  bool Active() const { return server.Active(); }
  Text Endpoint() const { return EndpointAt(server.Port()); }
  Text EndpointAt(uint16_t port) const { return Format("{0}:{1}", settings.address, port); }
  void Update();

  // What it answers: about the player's record, about his session alone, or without a log-in.
  template <class TRequest>
  void On(Answer<TRequest> (*answer)(LocalBackend&, LocalUser&, const TRequest&)) {
    OnUser(ClassOf<TRequest>(), [=, this](LocalUser& user, const AnyMessage& request) -> AnyAnswer {
      return answer(*this, user, request.As<TRequest>());
    });
  }
  template <class TRequest>
  void On(Answer<TRequest> (*answer)(LocalBackend&, LocalSession&, const TRequest&)) {
    OnSession(ClassOf<TRequest>(), [=, this](LocalSession& session, const AnyMessage& request) -> AnyAnswer {
      return answer(*this, session, request.As<TRequest>());
    });
  }
  template <class TRequest>
  void OnAnybody(Answer<TRequest> (*answer)(LocalBackend&, int connection, const TRequest&)) {
    OnAnybody(ClassOf<TRequest>(), [=, this](int connection, const AnyMessage& request) -> AnyAnswer {
      return answer(*this, connection, request.As<TRequest>());
    });
  }

  // The same for classes that only the run knows.
  void OnSession(const ClassInfo& type, std::function<AnyAnswer(LocalSession&, const AnyMessage& request)> answer);
  void OnAnybody(const ClassInfo& type, std::function<AnyAnswer(int connection, const AnyMessage& request)> answer);
  // What nobody answers; outside of any transaction.
  void Listen(const ClassInfo& type, std::function<void(int connection, const AnyMessage& message)> listener);
  bool IsAnswered(const ClassInfo& request) const { return m_Answers.contains(&request); }
  // For what only a game can know. On a player's own backend he would cheat nobody but himself.
  bool Believes(Allowance& allowance, Allowance::Rate rate = Allowance::kWinnings) const {
    return !settings.isShared || allowance.Take(rate);
  }
  // For more than belongs to an account that is there.
  bool HasRoomFor(int connection) { return doorman.StrangerAt(connection).IsEmpty() || spareRoom.IsThere(); }
  Bytes Respond(int connection, const AnyMessage& request);  // does it, and gives the entry that is to be sent

  // All of it or nothing, pushes included; nothing if `work` says false or throws. Not inside another one. Where the
  // device itself fails, a player's own game ends with it; a shared backend goes on for the others while it has its
  // file.
  bool Transact(std::string_view what, FunctionRef<bool()> work);
  void AfterCommit(std::function<void()> work);  // at once outside of one
  bool IsInTransaction() const { return m_IsInTransaction; }

 private:
  struct Work {
    double due;
    int connection;
    std::function<void()> run;
  };

  void Open();
  void OnUser(const ClassInfo& type, std::function<AnyAnswer(LocalUser& user, const AnyMessage& request)> answer);
  void Serve(int connection, const AnyMessage& request);
  bool DoNext(int stranger);  // what has come on his connection; false when it is to wait
  void Leave(int connection);
  void Run(const Work& work);
  void Send(int connection, const Bytes& entry);
  void TellHost(const DeviceFault& fault);
  bool IsHit(int each) const { return each > 0 && m_Requests % each == 0; }

  std::unordered_map<const ClassInfo*, std::function<AnyAnswer(int, const AnyMessage&)>> m_Answers;
  std::deque<Work> m_Delayed;
  Turns m_Turns{[this](int connection) { return DoNext(connection); }};
  std::vector<std::function<void()>> m_AfterCommit;
  bool m_IsInTransaction = false;
  int64_t m_Requests = 0;
  Allowance m_Lines;
};

}  // namespace game::tessel
