#include "backend/client/messaging/TcpTransportClient.h"

namespace game::tessel {

TcpTransportClient::TcpTransportClient(int maxMessageSize) : m_Client(maxMessageSize) {
  m_Client.onConnected = [this] { RaiseOnConnected(); };
  m_Client.onData = [this](std::span<const uint8_t> data) { Messages.TransportReceive(0, data); };
  m_Client.onDisconnected = [this] { RaiseOnDisconnected(); };
}

void TcpTransportClient::Update() {
  m_Client.Tick(kEventsPerUpdate);  // first: what came during a long frame is in time
  NetworkClient::Update();
}

}  // namespace game::tessel
