#pragma once

#include "backend/client/messaging/NetworkServer.h"
#include "net/tcp/TcpServer.h"

namespace game::tessel {

class TcpTransportServer : public NetworkServer {
 public:
  static constexpr net::TcpLimits kLimits{.send = net::TcpServer::kFrameLimit, .receive = net::TcpServer::kFrameLimit};
  explicit TcpTransportServer(const net::TcpLimits& limits = kLimits);

  Event<int, size_t> OnBytesReceived;  // from a connection

  bool Active() const override { return m_Server.Active(); }
  void Start(uint16_t port) override { m_Server.Start(port); }  // 0: one that is free
  void Start(uint16_t port, net::Reach reach) { m_Server.Start(port, reach); }
  void Stop() { m_Server.Stop(); }
  uint16_t Port() const { return m_Server.Port(); }
  Text GetClientAddress(int connectionId) const override { return m_Server.ClientAddress(connectionId); }
  net::TcpLine Line(int connectionId) const { return m_Server.Line(connectionId); }
  void KeepPlace(int connectionId) { m_Server.KeepPlace(connectionId); }                   // else a newcomer may get it
  void Pause(int connectionId, double seconds) { m_Server.Pause(connectionId, seconds); }  // in reading from it
  void Update() override;
  bool UpdateFurther() { return m_Server.Tick(kEventsPerUpdate); }  // false when no more had come
  size_t Unsent(int connectionId) const { return m_Server.Unsent(connectionId); }
  // What a connection sends waits from now on as it came, until it is asked for the next message. That also tells its
  // end, and is false when nothing waits.
  void SetAside(int connectionId) { m_Server.SetAside(connectionId); }
  bool ReceiveNext(int connectionId);
  bool TransportSend(int connectionId, std::span<const uint8_t> data) override {
    return m_Server.IsOpen(connectionId) && m_Server.Send(connectionId, data);  // who asks and leaves fills no log
  }
  bool TransportDisconnect(int connectionId) override { return m_Server.Disconnect(connectionId); }

 private:
  net::TcpServer m_Server;
};

}  // namespace game::tessel
