/*
 * Joins the client's end to a TCP line: calls go straight to `m_Client`, whose events come back
 * through the Raise methods and `Messages` during Tick.
 */
#pragma once

#include "backend/client/messaging/NetworkClient.h"
#include "net/tcp/TcpClient.h"

namespace game::tessel {

class TcpTransportClient : public NetworkClient {
 public:
  explicit TcpTransportClient(int maxMessageSize);

  using NetworkClient::Connect;
  // The record changes only when an event is raised, so the line itself is asked as well.
  bool Connected() const override { return NetworkClient::Connected() && m_Client.Connected(); }
  void Connect(const Text& host, uint16_t port) override { m_Client.Connect(host, port); }
  net::TcpLine Line() const override { return m_Client.Line(); }
  void Disconnect() override { m_Client.Disconnect(); }
  void Update() override;
  bool TransportSend(int, std::span<const uint8_t> data) override { return m_Client.Send(data); }

 private:
  net::TcpClient m_Client;
};

}  // namespace game::tessel
