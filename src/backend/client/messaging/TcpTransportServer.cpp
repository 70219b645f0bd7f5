/*
 * Joins the server's end to TCP: events of `m_Server` become connections, messages and faults
 * here. Data is handled as it comes during Tick, or one message at a time through ReceiveNext for
 * a connection that was set aside.
 */
#include "backend/client/messaging/TcpTransportServer.h"

#include "backend/client/utility/FastReader.h"

namespace game::tessel {

TcpTransportServer::TcpTransportServer(const net::TcpLimits& limits) : m_Server(limits) {
  m_Server.onConnected = [this](int connectionId) { RaiseOnConnected(connectionId); };
  m_Server.onData = [this](int connectionId, std::span<const uint8_t> data) {
    OnBytesReceived.Raise(connectionId, data.size());
    Messages.TransportReceive(connectionId, data);
  };
  m_Server.onFault = [this](int connectionId, const Text& line) {
    if (Messages.OnFault)
      Messages.OnFault(connectionId, line);
    else
      Log::Warning(line);
  };
  m_Server.onDisconnected = [this](int connectionId) { RaiseOnDisconnected(connectionId); };
}

bool TcpTransportServer::ReceiveNext(int connectionId) {
  return m_Server.Take(connectionId, [&](std::span<const uint8_t> data) {
    FastReader reader(data);
    Messages.TransportReceiveOne(connectionId, reader);
    OnBytesReceived.Raise(connectionId, size_t(reader.Position()));
    // The reader's position tells how much this one message used. The size is known only after
    // reading, so OnBytesReceived comes after the message here, but before it in onData.
    return size_t(reader.Position());
  });
}

void TcpTransportServer::Update() {
  // Keep-alive thus judges by what earlier ticks have brought.
  NetworkServer::Update();
  m_Server.Tick(kEventsPerUpdate);
}

}  // namespace game::tessel
