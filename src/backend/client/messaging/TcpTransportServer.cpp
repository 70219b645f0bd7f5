#include "backend/client/messaging/TcpTransportServer.h"

namespace game::tessel {

TcpTransportServer::TcpTransportServer(int sendLimit, int receiveLimit) : m_Server(sendLimit, receiveLimit) {
  m_Server.onConnected = [this](int connectionId) { RaiseOnConnected(connectionId); };
  m_Server.onData = [this](int connectionId, std::span<const uint8_t> data) {
    OnFrameReceived.Raise(connectionId, data.size());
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

void TcpTransportServer::Update() {
  NetworkServer::Update();
  m_Server.Tick(kEventsPerUpdate);
}

}  // namespace game::tessel
