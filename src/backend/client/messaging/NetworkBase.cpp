/*
 * Ties the handler of received messages to the connections and sends single messages or batches
 * through the transport. The constructor subscribes to what must be done for any message: marking
 * its connection, dropping a defective one and reporting errors from the other side. `Update` must
 * be called regularly, or queries never time out.
 */
#include "backend/client/messaging/NetworkBase.h"

#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/messaging/NetworkQueries.h"

namespace game::tessel {

NetworkBase::NetworkBase()
    : KeepAlive(std::make_unique<NetworkKeepAlive>(*this)), Queries(std::make_unique<NetworkQueries>(*this)) {
  Messages.OnMessageReceived.Add(this, [this](int connectionId) { GetConnection(connectionId).OnMessageReceived(); });
  // A message numbered 0 costs the sender its connection; one that is merely unreadable doesn't do
  // so here.
  Messages.OnDefectedMessageReceived.Add(this, &NetworkBase::TransportDisconnect);
  Messages.AddListener<ErrorMessage>(this, &NetworkBase::LogErrorMessage);
}

NetworkBase::~NetworkBase() = default;

void NetworkBase::Update() { Queries->TimeoutCheck(); }

bool NetworkBase::Send(int connectionId, const ClassInfo& type, const Message& message) {
  MessageSerializer::RentedWriter writer = MessageSerializer::RentWriter();
  MessageSerializer::WriteMessage(*writer, type, message);
  // Sends a view of the rented writer, which goes back on return, so the transport has to be done
  // with the bytes by then.
  return TransportSend(connectionId, writer->ToArraySegment());
}

bool NetworkBase::Send(int connectionId, const MessageBatch& batch) {
  // An empty batch never reaches the transport; it is logged and counts as not sent.
  if (!batch.ToArraySegment().empty()) return TransportSend(connectionId, batch.ToArraySegment());
  Logger::Error("No batched data to send");
  return false;
}

void NetworkBase::LogErrorMessage(int connectionId, const ErrorMessage& message) {
  // Goes through `Complain`, so the other side's text is cut short and `OnFault` can take it
  // instead of the log.
  Messages.Complain(connectionId, Format("Error message received {0} {1}", connectionId, message));
}

}  // namespace game::tessel
