/*
 * Watches each connection by how much the other side says and when it last spoke. The Update of
 * client or server calls KeepAlive, which pings after a silence and disconnects when no answer
 * comes; the listeners added in the constructor answer pings, take pongs and apply pauses. Their
 * shared state is the timestamps and counters in NetworkConnection.
 */
#include "backend/client/messaging/NetworkKeepAlive.h"

#include "backend/client/messaging/NetworkBase.h"
#include "backend/protocol/InternalMessages.h"

namespace game::tessel {
namespace {

constexpr double kBulkInterval = 0.2;  // seconds

// With the attempts at 0 the next silence starts with a first ping, not with a retry that counts
// towards MaxRetry.
void ForgetPings(NetworkConnection& connection) {
  connection.currentPingTimestamp = 0;
  connection.currentPingAttempts = 0;
}

}  // namespace

NetworkKeepAlive::NetworkKeepAlive(NetworkBase& manager) : Module(manager) {
  manager.Messages.AddListener<PingMessage>(this, &NetworkKeepAlive::OnPingMessage);
  manager.Messages.AddListener<PongMessage>(this, &NetworkKeepAlive::OnPongMessage);
  manager.Messages.AddListener<PasueKeepAliveMessage>(this, &NetworkKeepAlive::OnPasueKeepAlive);
}

// With the default values and a last word at 0 s, pings go out at about 10, 12, 14, 16 and 18 s,
// and the connection is ended at about 20 s, when the fifth ping has waited longer than
// RetryInterval.
void NetworkKeepAlive::KeepAlive(NetworkConnection& conn) {
  if (conn.ReceivedMessagesInPeriod > MaxMessageCountPerPeriod) {
    Manager.Send(conn.ConnectionId, ToMessage(InternalErrorCode::TooManyRequests));
    Logger::ErrorFormat("{0} is spamming with messages, disconnecting. {1} > {2}", conn, conn.ReceivedMessagesInPeriod,
                        MaxMessageCountPerPeriod);
    Manager.TransportDisconnect(conn.ConnectionId);
  }
  if (Time::ElapsedSince(conn.LastInboundTimestamp) < KeepAliveInterval) return;
  if (conn.currentPingAttempts > 0) {
    if (Time::ElapsedSince(conn.currentPingTimestamp) <= RetryInterval) return;
    if (conn.currentPingAttempts >= MaxRetry) {
      if (Logger::PushInfo)
        Logger::DebugFormat("Dead connection, No response for {0} seconds, Disconnecting.", RetryInterval);
      Manager.TransportDisconnect(conn.ConnectionId);
      return;
    }
    Logger::DebugFormat("No ping response for {0} seconds, Retrying...", RetryInterval);
  }
  Ping(conn);
}

// The server comes here on each Update, but the connections are gone through at most five times a
// second.
void NetworkKeepAlive::KeepAlive(std::map<int, NetworkConnection>& connections) {
  if (Time::ElapsedSince(m_LastBulkKeepAlive) < kBulkInterval) return;
  m_LastBulkKeepAlive = Time::time();
  for (auto& [id, connection] : connections) KeepAlive(connection);
}

void NetworkKeepAlive::Ping(NetworkConnection& conn) {
  conn.currentPingTimestamp = Time::time();
  ++conn.currentPingAttempts;
  Manager.Send(conn.ConnectionId, PingMessage{.timestamp = conn.currentPingTimestamp});
}

void NetworkKeepAlive::OnPingMessage(int conn, const PingMessage& msg) {
  Manager.Send(conn, PongMessage{.timestamp = msg.timestamp});
}

void NetworkKeepAlive::OnPongMessage(int conn, const PongMessage& msg) {
  NetworkConnection& connection = Manager.GetConnection(conn);
  ForgetPings(connection);
  // The pong brings back our own timestamp, so the clocks of the two sides need not agree.
  connection.Ping.Add(Time::ElapsedSince(msg.timestamp));
}

void NetworkKeepAlive::Pause(NetworkConnection& conn, double seconds) {
  PasueKeepAliveMessage pause{.seconds = seconds};
  Manager.Send(conn.ConnectionId, pause);
  OnPasueKeepAlive(conn.ConnectionId, pause);
}

void NetworkKeepAlive::OnPasueKeepAlive(int conn, const PasueKeepAliveMessage& msg) {
  // NaN would fail the comparison in KeepAlive and bring pings at once; a negative pause would
  // count as silence that has already passed.
  if (!std::isfinite(msg.seconds) || msg.seconds < 0) return;
  NetworkConnection& connection = Manager.GetConnection(conn);
  ForgetPings(connection);
  // A time in the future makes the elapsed time negative. After a pause of 30 s the first ping is
  // due at 40 s with the default interval, unless a message counted in between sets the timestamp
  // back to the present.
  connection.LastInboundTimestamp = Time::time() + std::min(msg.seconds, MaxPause);
}

}  // namespace game::tessel
