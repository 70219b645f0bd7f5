/*
 * Runs the client's end over a single connection with the id 0. A subclass opens the line and
 * reports its start and end through the Raise methods, which set or clear `Connection` before they
 * tell listeners, so a handler of OnDisconnected already finds Connected() false.
 */
#include "backend/client/messaging/NetworkClient.h"

#include <charconv>

#include "backend/client/messaging/NetworkKeepAlive.h"

namespace game::tessel {

NetworkClient::NetworkClient() { KeepAlive->MaxMessageCountPerPeriod = 250; }

void NetworkClient::Connect(const Text& endpoint) {
  std::vector<Text> parts = endpoint.Split(':');
  parts.emplace_back();  // a port that is missing
  std::string_view digits = parts[1];
  uint16_t port = 0;
  auto [end, fault] = std::from_chars(digits.begin(), digits.end(), port);
  // An empty port, "80x" and "70000" all end here: the whole text must be digits, and the number
  // must fit 16 bits.
  if (fault != std::errc() || end != digits.end()) throw FormatFault("This endpoint has no port: " + endpoint.Str());
  Connect(parts[0], port);
}

void NetworkClient::Update() {
  NetworkBase::Update();
  if (Connected()) KeepAlive->KeepAlive(*Connection);
}

bool NetworkClient::TransportDisconnect(int) {
  Disconnect();
  return true;
}

void NetworkClient::RaiseOnConnected() {
  Connection.emplace(0);
  OnConnected.Raise();
}

void NetworkClient::RaiseOnDisconnected() {
  Connection.reset();
  OnDisconnected.Raise();
}

}  // namespace game::tessel
