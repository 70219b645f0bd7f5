#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/world/App.h"
#include "engine/world/Component.h"
#include "engine/world/Frame.h"
#include "net/Forward.h"
#include "net/PeerType.h"

namespace net {

class NetworkSettings;

// Starts and stops the match's host and client. There is one in a world; it survives scene changes.
class NetworkManager : public Component {
  DESCRIBED(NetworkManager, Component)

 public:
  static inline PerWorld<Ref<NetworkManager>> Singleton;

  static inline PerWorld<Event<>> OnStartHostEvent, OnStartServerEvent, OnStartClientEvent;
  static inline PerWorld<Event<>> OnStarted;  // after those: server, client or both are active
  static inline PerWorld<Event<>> OnStopHostEvent, OnStopServerEvent, OnStopClientEvent;  // with all still active
  static inline PerWorld<Event<Connection*>> OnServerConnected, OnClientConnected;
  static inline PerWorld<Event<Connection*>> OnServerDisconnected;  // its player object is gone
  // The client has stopped, by itself or because the player left: start no second scene load from here.
  static inline PerWorld<Event<Connection*>> OnClientDisconnected;

  static inline PerWorld<Text> NetworkSceneName;
  static bool ApplicationIsQuitting() { return App::IsQuitting(); }
  static PeerType Peer();
  static Text TransportText();
  static Text ServerAddress();  // to which the client connects
  static uint16_t ServerPort();

  FIELD(sett, Ref<NetworkSettings>);

  virtual void InitializeSingleton();                               // at creation; may be called again
  virtual bool HasJoined(const Connection&) const { return true; }  // host: else it gives up its place to who comes
  virtual void OnStartHost() {}
  virtual void OnStartServer() {}
  virtual void OnStartClient() {}
  virtual void OnStopHost() {}
  virtual void OnStopServer() {}
  virtual void OnStopClient() {}

  void StartHost();  // on the settings' port
  void StartHost(uint16_t port) { StartServer(port, true); }
  void StartServer();
  void StartServer(uint16_t port) { StartServer(port, false); }
  void StartClient(const Text& endpoint);  // "host:port"
  void StartClient(const Text& address, uint16_t port);
  void StopHost() { Stop(true); }
  void StopServer() { Stop(true); }
  void StopClient() { Stop(false); }  // a host goes on without its own
  void ServerChangeScene(const Text& name);

  void OnCreate() override { InitializeSingleton(); }
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  static const EngineLayer s_Layer;
  static bool IsPlayedWithOthers();

  bool CanStart() const;
  void StartServer(uint16_t port, bool withClient);
  void Stop(bool withServer);
  void Tell(void (NetworkManager::*hook)(), const Event<>& event);

  uint16_t m_Port = 0;
  bool m_IsHost = false;
  bool m_IsStopping = false;
};

}  // namespace net
