/*
 * Runs one outgoing connection at a time for the thread that calls Tick. Connect begins an attempt
 * with a fresh connection and inbox, the connection's threads fill that inbox, and Tick turns its
 * events into callbacks.
 */
#include "net/tcp/TcpClient.h"

#include "engine/base/Log.h"

namespace net {

TcpClient::TcpClient(int frameLimit) : m_Limits{size_t(frameLimit), size_t(frameLimit)} { Renew(); }

TcpClient::~TcpClient() { Disconnect(); }

std::shared_ptr<TcpConnection> TcpClient::Connection() const {
  std::lock_guard lock(m_Mutex);
  return m_Connection;
}

void TcpClient::Renew() {
  m_Inbox = std::make_shared<TcpInbox>();
  auto connection = std::make_shared<TcpConnection>(0, m_Limits, m_Inbox);
  // Declared after `connection`, the lock is released first, so the former connection is let go
  // outside it.
  std::lock_guard lock(m_Mutex);
  m_Connection.swap(connection);
}

void TcpClient::Connect(const engine::Text& host, uint16_t port) {
  if (!Connection()->IsClosed()) return engine::Log::Warning("TCP: there is a connection already.");
  Renew();
  m_Connection->Connect(host.Str(), port);
}

void TcpClient::Disconnect() { Connection()->Close(); }

// Whoever sends without end would hold a frame for minutes.
void TcpClient::Tick(int budget) {
  constexpr size_t kMostBytes = 1'000'000;
  for (size_t bytes = 0; budget > 0 && bytes < kMostBytes; --budget) {
    std::optional<TcpEvent> event = m_Inbox->Take();  // a callback may have changed the inbox
    if (!event) return;
    bytes += event->body.size();
    // Before the callback, which may replace m_Connection by connecting anew.
    m_Connection->OnHandled(*event);
    switch (event->kind) {
      case TcpEvent::Connected:
        onConnected();
        break;
      case TcpEvent::Data:
        onData(event->body);
        break;
      case TcpEvent::Disconnected:
        if (!event->fault.empty()) engine::Log::Warning("TCP: " + event->fault);
        // Renewed before the callback; afterwards it would throw away a connection begun there.
        Renew();
        onDisconnected();
    }
  }
}

}  // namespace net
