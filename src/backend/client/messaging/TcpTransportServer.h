#pragma once

#include "backend/client/messaging/NetworkServer.h"
#include "net/tcp/TcpServer.h"

namespace game::tessel {

class TcpTransportServer : public NetworkServer {
 public:
  TcpTransportServer();

  bool Active() const override { return m_Server.Active(); }
  void Start(uint16_t port) override { m_Server.Start(port); }  // 0: one that is free
  void Stop() { m_Server.Stop(); }
  uint16_t Port() const { return m_Server.Port(); }
  Text GetClientAddress(int connectionId) const override { return m_Server.ClientAddress(connectionId); }
  void Update() override;
  bool TransportSend(int connectionId, std::span<const uint8_t> data) override {
    return m_Server.Send(connectionId, data);
  }
  bool TransportDisconnect(int connectionId) override { return m_Server.Disconnect(connectionId); }

 private:
  net::TcpServer m_Server;
};

}  // namespace game::tessel
