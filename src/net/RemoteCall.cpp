/*
 * Carries a call of a behaviour's method to the peers that shall run it. Begin writes the object's
 * id, the behaviour's place and the call's place, the arguments follow, and Send posts the same
 * bytes to each receiver. Receive finds the call by these three numbers, checks direction and
 * ownership, and runs the body. Peers must therefore construct a behaviour's calls in the same
 * order.
 */
#include "net/RemoteCall.h"

#include "engine/base/Format.h"
#include "net/Connection.h"
#include "net/Log.h"
#include "net/Message.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/Wire.h"

namespace net {

// The place is the index in the behaviour's list and travels as one byte, so no more than 256
// calls of a behaviour can be told apart.
RemoteCall::RemoteCall(NetworkBehaviour* behaviour, const char* name, To to, Channel channel, Run run)
    : m_Behaviour(behaviour),
      m_Name(name),
      m_To(to),
      m_Channel(channel),
      m_Place(uint8_t(behaviour->m_Calls.size())),
      m_Run(run) {
  behaviour->m_Calls.push_back(this);
}

bool RemoteCall::IsAllowed() const {
  bool allowed = m_To == To::Host || NetworkServer::IsActive() || !NetworkClient::IsActive();
  if (!allowed) WarnHostOnly(m_Name);
  return allowed;
}

bool RemoteCall::RunsHere() const {
  switch (m_To) {
    case To::Clients:
      return NetworkClient::IsActive();
    case To::Owner:
      return NetworkServer::IsActive() && m_Behaviour->HasAuthority();
    default:
      return NetworkServer::IsActive();
  }
}

// A pure client sends only commands. A host sends to observers that are ready but skips its own
// local client, for which RunsHere has the body run directly.
template <class Visit>
void RemoteCall::VisitReceivers(Visit visit) const {
  NetworkIdentity* identity = m_Behaviour->Identity();
  if (!identity || !identity->m_IsSpawned) return;
  if (!NetworkServer::IsActive()) {
    if (m_To == To::Host && NetworkClient::IsConnected()) visit(*NetworkClient::Connection());
    return;
  }
  for (Connection* client : identity->Observers())
    if (client->isReady && !client->IsLocalClient() &&
        (m_To == To::Clients || (m_To == To::Owner && identity->connectionToClient == client)))
      visit(*client);
}

Writer* RemoteCall::Begin() const {
  bool hasReceiver = false;
  // Asked beforehand, so that no message is begun and no argument written for nobody.
  VisitReceivers([&](Connection&) { hasReceiver = true; });
  if (!hasReceiver) return nullptr;
  Writer& writer = BeginMessage(WireId(wire::kCall));
  writer.Write(m_Behaviour->NetId());
  writer.Write(m_Behaviour->m_Place);
  writer.Write(m_Place);
  return &writer;
}

void RemoteCall::Send(const Writer& writer) const {
  auto delivery = m_Channel == Reliable ? Transport::Delivery::Reliable : Transport::Delivery::Sequenced;
  VisitReceivers([&](Connection& receiver) { receiver.Post(writer.Bytes(), delivery); });
}

void RemoteCall::Receive(Connection& from, Reader& reader) {
  NetworkIdentity* identity = NetworkIdentity::Find(reader.Read<uint32_t>());
  uint32_t behaviour = reader.Read<uint32_t>();
  uint8_t place = reader.Read<uint8_t>();
  // What can't be found here, such as an object already gone, is dropped without blame.
  if (!identity || behaviour >= identity->m_Behaviours.size() || !identity->m_Behaviours[behaviour]) return;
  const std::vector<RemoteCall*>& calls = identity->m_Behaviours[behaviour]->m_Calls;
  if (place >= calls.size()) return;
  RemoteCall& call = *calls[place];

  // A host takes only commands, and only from the connection that owns the object; a client takes
  // only the other two kinds.
  bool isHost = NetworkServer::IsActive();
  bool isOnItsSide = isHost == (call.m_To == To::Host);
  if (isOnItsSide && (!isHost || identity->connectionToClient == &from))
    return from.GuardReading(call.m_Name, [&] { call.m_Run(call, reader); });

  bool isFirst = from.IsFirst(call.m_Name);
  if (isFirst && !isOnItsSide)
    Log::Error(Format(call.m_To == To::Clients ? "RPC {0} called on server."
                      : call.m_To == To::Owner ? "TargetRPC {0} called on server."
                                               : "Command {0} called on client.",
                      call.m_Name));
  else if (isFirst)
    Log::Warning(Format("Command {0} was called for an object of somebody else.", call.m_Name));
  from.Blame();
}

}  // namespace net
