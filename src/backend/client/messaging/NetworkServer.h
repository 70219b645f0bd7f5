#pragma once

#include "backend/client/messaging/NetworkBase.h"

namespace game::tessel {

// The end that many clients connect to.
class NetworkServer : public NetworkBase {
 public:
  NetworkServer();

  std::map<int, NetworkConnection> Connections;  // by their ids
  Event<NetworkConnection*> OnConnected;
  Event<NetworkConnection*> OnDisconnected;  // it is out already, and ends after the call

  virtual bool Active() const = 0;
  virtual void Start(uint16_t port) = 0;
  virtual Text GetClientAddress(int connectionId) const = 0;

  using NetworkBase::Send;
  template <class T>
  bool Send(std::span<const int> connections, const T& message) {
    return Send(connections, MessageBatch().Write(message));
  }
  bool Send(std::span<const int> connections, const MessageBatch& batch);  // whether all took it

  void Update() override;
  NetworkConnection& GetConnection(int connectionId) override { return Connections.at(connectionId); }

 protected:
  void RaiseOnConnected(int connectionId);
  void RaiseOnDisconnected(int connectionId);
};

}  // namespace game::tessel
