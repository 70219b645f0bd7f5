#pragma once

#include <source_location>

#include "engine/base/List.h"
#include "net/Handlers.h"
#include "net/Transport.h"

namespace net {

class NetworkSettings;

// The host's side of the match.
class NetworkServer {
 public:
  static bool IsActive();
  static bool IsHeadless();  // found at the first question, then kept
  static void OverrideHeadlessValue(bool value);

  static const List<Connection*>& Connections();  // changes only where messages are received
  static bool HasGuests();                        // clients of other processes

  // Makes it one of all peers; what follows finds it there. The owner's first one is its player object.
  static void Spawn(Object* object, Connection* owner = nullptr);
  static void Destroy(Object* object);  // on all peers; closes at the end of the frame

  // Once for the life of the world: they stay when the server stops.
  //   NetworkServer::Handle<InputMessage>(&ServerInputManager::HandleClientInput);
  template <class M>
  static void Handle(std::function<void(Connection&, M&)> handler) {
    TheHandlers().Set<M>(std::move(handler));
  }
  static void HandleRaw(const char* name, Handlers::Raw handler) { TheHandlers().Set(name, std::move(handler)); }
  static std::vector<uint16_t> HandledTypes() { return TheHandlers().Types(); }

 private:
  friend class Connection;
  friend class NetworkClient;
  friend class NetworkIdentity;
  friend class NetworkManager;
  friend class RemoteCall;
  struct State;
  static State& Current();
  static Handlers& TheHandlers();

  static bool Start(NetworkSettings& settings, Transport& transport, uint16_t port);
  static void Stop();
  static void Receive();
  static void SendAll();
  static void ChangeScene(const Text& name);

  static void AddHandlers();
  static const List<Connection*>& ReadyConnections();
  static void TellOfOtherVersion(const Text& address);
  static void Accept(const Transport::Incoming& incoming);
  static bool MakeRoom();  // for one more
  static void JoinLocal(Connection& toHost);
  static void Join(std::unique_ptr<Connection> joining);
  static void RemoveEnded();
  static void TellScene(Connection& client, bool isChange);
  static void OnReady(Connection& client, Reader& reader);

  static uint32_t NextId();
  static void OnSceneLoaded(const Text& name);
  static void SpawnScenePlaced();
  static void TellSpawn(NetworkIdentity& identity, Connection& client);
  static void TellEnd(uint32_t netId, bool isClosed);
  static void SendChanges();
};

// if (!HostOnly()) return;      warns, naming the caller
bool HostOnly(std::source_location caller = std::source_location::current());
void WarnHostOnly(std::string_view function);

}  // namespace net
