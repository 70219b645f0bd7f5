/*
 * Keeps a record of each client by its id and lets keep-alive go through them on Update. A
 * subclass reports who comes and goes; a repeated report is logged and raises no event.
 */
#include "backend/client/messaging/NetworkServer.h"

#include "backend/client/messaging/NetworkKeepAlive.h"

namespace game::tessel {

NetworkServer::NetworkServer() {
  // Counted over periods of 5 seconds or slightly more, so about 30 messages a second are
  // tolerated.
  KeepAlive->MaxMessageCountPerPeriod = 150;
  KeepAlive->MaxPause = 600;
}

bool NetworkServer::Send(std::span<const int> connections, const MessageBatch& batch) {
  bool isSent = true;
  // &= does not stop at a failure, so the remaining connections still get the batch.
  for (int id : connections) isSent &= Send(id, batch);
  return isSent;
}

void NetworkServer::Update() {
  NetworkBase::Update();
  KeepAlive->KeepAlive(Connections);
}

void NetworkServer::RaiseOnConnected(int connectionId) {
  auto [connection, isNew] = Connections.try_emplace(connectionId, connectionId);
  if (!isNew) return Logger::Error("Connection is already exist in dictionary");
  OnConnected.Raise(&connection->second);
}

void NetworkServer::RaiseOnDisconnected(int connectionId) {
  auto ended = Connections.extract(connectionId);
  if (!ended) return Logger::Warning("Connection is already removed");
  OnDisconnected.Raise(&ended.mapped());
}

}  // namespace game::tessel
