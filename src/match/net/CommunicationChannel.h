#pragma once

#include "engine/base/Registry.h"
#include "foundation/core/Engine.h"
#include "net/Log.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"

namespace game {

// What hears messages of one type, on the host or on a client. Listeners are components, or others that a Ref can hold.
template <class T>
struct ISereverListener {
  virtual ~ISereverListener() = default;
  virtual void OnServerReceive(net::Connection& connection, const T& message) = 0;
};
template <class T>
struct IClientListener {
  virtual ~IClientListener() = default;
  virtual void OnClientReceive(net::Connection& connection, const T& message) = 0;
};

// Carries messages of one type between the host and its clients, reliably.
//   using MatchResultChannel = CommunicationChannel<MatchResultMessage>;
//   MatchResultChannel::Register(this);                // by whoever is a listener of it
//   MatchResultChannel::ServerSend(result);            // to all who are ready
template <class T>
class CommunicationChannel {
 public:
  static inline PerWorld<Registry<ISereverListener<T>>> ServerListeners;
  static inline PerWorld<Registry<IClientListener<T>>> ClientListeners;

  template <class Listener>
  static void Register(Listener* listener) {
    if constexpr (kIsServerListener<Listener>)
      if (!ServerListeners->Contains(listener)) ServerListeners->Add(listener);
    if constexpr (kIsClientListener<Listener>)
      if (!ClientListeners->Contains(listener)) ClientListeners->Add(listener);
    Listen();
  }
  template <class Listener>
  static void Unregister(Listener* listener) {
    if constexpr (kIsServerListener<Listener>) ServerListeners->Remove(listener);
    if constexpr (kIsClientListener<Listener>) ClientListeners->Remove(listener);
  }

  // False when one couldn't be reached; on the wrong side with an error line.
  static bool ClientSend(const T& message) {
    if (net::NetworkClient::IsActive()) return net::NetworkClient::Send(message);
    net::Log::Error("Can't send as Client, NetworkClient is not active " + std::to_string(T::kWireId));
    return false;
  }
  static bool ServerSend(const T& message) {
    bool isSent = IsServer();
    for (net::Connection* client : net::NetworkServer::Connections())
      isSent &= !client->isReady || client->Send(message);
    return isSent;
  }
  static bool ServerSend(const T& message, const Registry<net::Connection>& clients) {
    bool isSent = IsServer();
    for (net::Connection& client : clients) isSent &= !client.isReady || client.Send(message);
    return isSent;
  }
  static bool ServerSend(const T& message, net::Connection& client) { return IsServer() && client.Send(message); }

 private:
  template <class Listener>
  static constexpr bool kIsServerListener = std::is_base_of_v<ISereverListener<T>, Listener>;
  template <class Listener>
  static constexpr bool kIsClientListener = std::is_base_of_v<IClientListener<T>, Listener>;

  static void Listen() {
    static PerWorld<bool> isListening;
    if (std::exchange(*isListening, true)) return;
    net::NetworkServer::Handle<T>([](net::Connection& from, T& message) {
      for (ISereverListener<T>& listener : *ServerListeners)
        from.GuardReading("a listener of a channel", [&] { listener.OnServerReceive(from, message); });
    });
    net::NetworkClient::Handle<T>([](net::Connection& from, T& message) {
      for (IClientListener<T>& listener : *ClientListeners)
        from.GuardReading("a listener of a channel", [&] { listener.OnClientReceive(from, message); });
    });
  }
  static bool IsServer() {
    if (!net::NetworkServer::IsActive())
      net::Log::Error("Can't send as Server, NetworkServer is not active " + std::to_string(T::kWireId));
    return net::NetworkServer::IsActive();
  }
};

}  // namespace game
