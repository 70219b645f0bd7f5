#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/PushMessages.h"
#include "support/TestWorld.h"

namespace game::tessel {

// A game that waits for each answer, over a real socket.
class Game {
 public:
  explicit Game(Text deviceId = "phone");

  TesselClient client;
  Text key;                          // with which the device signs; else with that of the world's device
  Shared<CombinedDataMessage> data;  // of the last log-in
  bool isNew = false;
  List<Text> chat;  // of his teams

  // The answer may take some of the world's time, but that of a busy computer doesn't count.
  bool Until(const std::function<bool()>& test);
  bool Connect(const Text& endpoint);
  bool Connect(const LocalBackend& backend) { return Connect(backend.Endpoint()); }
  void LogIn();  // by the bare request
  AnyAnswer TryToLogIn();
  template <class TRequest>
  AnyAnswer TryToLogInBy(TRequest request) {
    constexpr auto kClasses = &QueryClasses::Of<TRequest>;
    Sign(request);
    AnyAnswer answer = AskTwice(kClasses(), request);
    Text challenge = answer.IsError() ? LogInObstacle::Of(answer.Error()).challenge : Text();
    if (challenge.IsEmpty()) return answer;
    request.proof = Prove(challenge, client.Client->Line());
    return AskTwice(kClasses(), request);
  }
  Shared<DeviceProof> Prove(const Text& challenge, const net::TcpLine& line) const {
    return Prove(challenge, line, key);
  }
  static Shared<DeviceProof> Prove(const Text& challenge, const net::TcpLine& line, const Text& key);
  void SignIn();   // through the library, which then asks for his groups and his ticket
  void CatchUp();  // with all that the backend has sent so far
  Text Id() const { return data->userAccount->id; }

  AnyAnswer Ask(QueryClasses classes, Request& request);
  template <class TRequest>
  AnyAnswer Ask(TRequest request) {
    return Ask(QueryClasses::Of<TRequest>(), request);
  }
  template <class TRequest>  // until it isn't refused by a backend that was told so
  typename TRequest::Reply Get(TRequest request) {
    AnyAnswer answer = Insist(QueryClasses::Of<TRequest>(), request);
    return answer.IsError() ? typename TRequest::Reply() : answer.As<typename TRequest::Reply>();
  }
  template <class TRequest>  // 0 for none
  int ErrorOf(TRequest request) {
    AnyAnswer answer = Ask(std::move(request));
    return answer.IsError() ? answer.Error().code : 0;
  }

  template <class TRequest>
  static TRequest Signed(TRequest request) {
    Sign(request);
    return request;
  }

 private:
  static void Sign(LogInRequestBase& request);
  AnyAnswer Insist(QueryClasses classes, Request& request);
  AnyAnswer AskTwice(QueryClasses classes, Request& request);

  Text m_DeviceId;
};

// The pushes of one class that reach a game.
template <class TMessage>
class Heard : public Tracked {
 public:
  explicit Heard(Game& game) : m_Game(game) {
    game.client.Client->Messages.AddListener(
        ClassOf<TMessage>(), this, [this](int, const AnyMessage& message) { m_Messages.Add(message.As<TMessage>()); });
  }
  const List<TMessage>& All() {
    m_Game.CatchUp();
    return m_Messages;
  }

 private:
  Game& m_Game;
  List<TMessage> m_Messages;
};

// A player's own backend, and his game that is logged in.
class BackendWorld : public TestWorld {
 public:
  BackendWorld() { Start(); }

  void Start() { Enter(game); }
  void Enter(Game& who);
  void Leave(Game& who);  // by losing his connection
  void Restart(LocalBackendSettings settings = {});
  void Wait(double seconds, std::initializer_list<Game*> present);  // they stay connected meanwhile
  void WriteBans(const Text& bans);                                 // a minute ago
  UserInventoryModel& Inventory() { return *backend->users.Find(game.Id())->inventory; }
  PlayerInfo& Info() { return *backend->users.Find(game.Id())->data->playerInfo; }

  std::optional<LocalBackend> backend{std::in_place};
  Game game;
};

// With three more.
class CrowdWorld : public BackendWorld {
 public:
  CrowdWorld();

  void Return(Game& who);
  void Settle();  // all have heard all, and have what their library asks for then
  void Befriend(Game& one, Game& other);
  Text FormTeam(Game& leader, std::initializer_list<Game*> members);

  Game& ann = game;
  Game bob{"bob"}, cleo{"cleo"}, stranger{"stranger"};
};

}  // namespace game::tessel
