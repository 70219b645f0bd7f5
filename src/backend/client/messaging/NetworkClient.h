#pragma once

#include "backend/client/messaging/NetworkBase.h"
#include "net/tcp/TcpLine.h"

namespace game::tessel {

// The end with one connection, to the backend. Its id is 0.
class NetworkClient : public NetworkBase {
 public:
  NetworkClient();

  std::optional<NetworkConnection> Connection;  // until its end is told
  Event<> OnConnected;
  Event<> OnDisconnected;  // also after an attempt that failed

  virtual bool Connected() const { return Connection.has_value(); }
  virtual void Connect(const Text& host, uint16_t port) = 0;  // returns at once
  void Connect(const Text& endpoint);                         // "host:port"; throws FormatFault for anything else
  virtual void Disconnect() = 0;
  virtual net::TcpLine Line() const = 0;

  using NetworkBase::Send;
  template <class T>
  bool Send(const T& message) {
    return Send(0, message);
  }

  void Update() override;
  NetworkConnection& GetConnection(int) override { return Connection.value(); }
  bool TransportDisconnect(int) override;

 protected:
  void RaiseOnConnected();
  void RaiseOnDisconnected();
};

}  // namespace game::tessel
